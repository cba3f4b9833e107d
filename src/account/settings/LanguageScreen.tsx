import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { appActions } from '#/core/appSlice';
import { warnS } from '#/core/logging/log';
import type { AppScreens } from '#/core/navigation/navigation';
import { dispatch } from '#/core/store/storeAccess';
import { defaultLocale, getLocale } from '#/i18n/locale';
import { supportedLocales } from '#/i18n/tables';
import { RowCard } from '#/ui/RowCard';
import { useUserTask } from '#/ui/useUserTask';
import { SettingsFrame } from './SettingsFrame';

const noText = { version: '', content: '' };

export function LanguageScreen() {
  const { t, i18n } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const [current, setCurrent] = useState<string>(defaultLocale);
  useFocusEffect(
    useCallback(() => {
      getLocale().then(setCurrent, (error) =>
        warnS('LanguageScreen', 'The language could not be read', error),
      );
    }, []),
  );

  const { run: choose } = useUserTask(async (code: string) => {
    // The cloud returns the legal texts in the current language, so they have to be fetched again.
    dispatch(appActions.setPrivacyPolicy(noText));
    dispatch(appActions.setTermsOfUse(noText));
    await i18n.changeLanguage(code);
    if (navigation.isFocused()) navigation.goBack();
  });

  return (
    <SettingsFrame overline={t('setting:overline')} headline={t('setting:language')}>
      <RowCard
        rows={Object.keys(supportedLocales)
          .sort()
          .map((code) => ({
            label: t(`locale:${code}`),
            active: code === current,
            onPress: () => void choose(code),
          }))}
      />
    </SettingsFrame>
  );
}
