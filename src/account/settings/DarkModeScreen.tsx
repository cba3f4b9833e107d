import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator } from 'react-native';
import { useSelector } from 'react-redux';
import { getIsVanteriBlackSkinUser, getThemesFromConfig } from '#/core/appSlice';
import { getDeviceList } from '#/devices/devicesSlice';
import { RowCard } from '#/ui/RowCard';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { useThemeManager } from '#/ui/theme/themeManager';
import { useSkinChange } from '#/ui/theme/useSkinChange';
import { getSelectableSkins } from './getSelectableSkins';
import { SettingsFrame } from './SettingsFrame';

/** Lets the user select a skin. If its picture has to be downloaded first, that can take a while. */
export function DarkModeScreen() {
  const { t } = useTranslation();
  const [, { accent }] = useTheme(defaultStyleSheetFactory);
  const { themeId } = useThemeManager();
  const skins = getSelectableSkins(useSelector(getThemesFromConfig), {
    isPartnerUser: useSelector(getIsVanteriBlackSkinUser),
    themeId,
    devices: useSelector(getDeviceList),
  });
  const changeSkin = useSkinChange();
  const [pendingSkin, setPendingSkin] = useState<{ id: string }>();

  const choose = async (id: string) => {
    const selected = { id };
    setPendingSkin(selected);
    await changeSkin(id);
    setPendingSkin((latest) => (latest === selected ? undefined : latest));
  };

  return (
    <SettingsFrame overline={t('setting:overline')} headline={t('setting:skin')}>
      <RowCard
        rows={skins.map(({ id, name }) => ({
          label: name,
          selected: id === themeId, // only for screen readers: the skin itself is visible
          rightElement: id === pendingSkin?.id && (
            <ActivityIndicator accessibilityLabel={name} color={accent} />
          ),
          onPress: () => void choose(id),
        }))}
      />
    </SettingsFrame>
  );
}
