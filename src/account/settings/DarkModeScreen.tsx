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
import { offerSkins } from './offerSkins';
import { SettingsFrame } from './SettingsFrame';

/** The skins to choose from. A picture that the phone lacks may take a while. */
export function DarkModeScreen() {
  const { t } = useTranslation();
  const [, { accent }] = useTheme(defaultStyleSheetFactory);
  const { themeId } = useThemeManager();
  const skins = offerSkins(useSelector(getThemesFromConfig), {
    isPartnerUser: useSelector(getIsVanteriBlackSkinUser),
    themeId,
    devices: useSelector(getDeviceList),
  });
  const changeSkin = useSkinChange();
  const [wish, setWish] = useState<{ id: string }>();

  const choose = async (id: string) => {
    const own = { id };
    setWish(own);
    await changeSkin(id);
    setWish((latest) => (latest === own ? undefined : latest));
  };

  return (
    <SettingsFrame overline={t('setting:overline')} headline={t('setting:skin')}>
      <RowCard
        rows={skins.map(({ id, name }) => ({
          label: name,
          selected: id === themeId, // everybody else sees it everywhere
          rightElement: id === wish?.id && <ActivityIndicator accessibilityLabel={name} color={accent} />,
          onPress: () => void choose(id),
        }))}
      />
    </SettingsFrame>
  );
}
