import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { RowCard } from '#/ui/RowCard';
import { SettingsFrame } from './SettingsFrame';
import { useAppVersion } from './useAppVersion';

export function AboutScreen() {
  const { t } = useTranslation();
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  const version = useAppVersion();
  return (
    <SettingsFrame overline={t('setting:overline')} headline={t('setting:about')}>
      <RowCard
        rows={[
          { label: t('terms:terms'), onPress: () => navigate(ModalRoute.TERMS_OF_USE) },
          { label: t('terms:privacy'), onPress: () => navigate(ModalRoute.PRIVACY_POLICY) },
          { label: t('setting:currentVersion'), rightElement: version },
        ]}
      />
    </SettingsFrame>
  );
}
