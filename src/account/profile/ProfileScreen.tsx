import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { accountActions, getProfile } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import type { AppScreens } from '#/core/navigation/navigation';
import { ProfileRoute } from '#/core/navigation/routes';
import { describeFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { ConfirmationButton } from '#/ui/ConfirmationButton';
import { confirm } from '#/ui/confirm';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { Paragraph } from '#/ui/Paragraph';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useUserTask } from '#/ui/useUserTask';
import { handleLogout } from './handleLogout';
import { rememberAccount } from './rememberAccount';

export function ProfileScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { firstName = '', lastName = '', email } = useSelector(getProfile);
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  const refreshControl = useProfileRefresh();
  const { profileDelete } = useApi();
  const { run: removeAccount } = useUserTask(() =>
    profileDelete().then(() => handleLogout({ discardsHome: true })),
  );

  const headerConfig = useMemo(
    () =>
      actionHeader(
        'arrow',
        <ConfirmationButton
          size="s"
          text={t('account:logout')}
          confirmationTitle=""
          confirmationMessage={t('account:logout_confirm_text')}
          onPress={() => handleLogout()}
        />,
      ),
    [t],
  );

  return (
    <ModalLayout headerConfig={headerConfig} screenBehavior={{ type: 'scroll', refreshControl }}>
      <Paragraph accessibilityRole="header" text={`${firstName} ${lastName}`.trim()} style={styles.name} />
      <Paragraph text={email} style={styles.email} />
      <RowCard
        rows={[
          { label: t('profile:edit'), onPress: () => navigate(ProfileRoute.EDIT) },
          { label: t('change_password:title'), onPress: () => navigate(ProfileRoute.CHANGE_PASSWORD) },
          { label: t('forgot_password:title'), onPress: () => navigate(ProfileRoute.FORGOT_PASSWORD) },
          {
            label: t('profile:delete'),
            onPress: () => confirm('', t('account:confirm_text'), removeAccount, 'destructive'),
          },
        ]}
      />
    </ModalLayout>
  );
}

function useProfileRefresh() {
  const { profileGet } = useApi();
  const [refreshing, setRefreshing] = useState(false);
  const onRefresh = async () => {
    setRefreshing(true);
    const isSameAccount = rememberAccount();
    try {
      const profile = await profileGet();
      // Answers that arrive after a logout are ignored.
      if (profile && isSameAccount()) dispatch(accountActions.updateProfile(profile));
    } catch (error) {
      logS('ProfileScreen', describeFailure(error).message); // the screen keeps the last known profile
    }
    setRefreshing(false);
  };
  return { refreshing, onRefresh };
}

const sheet = createThemedStyles(({ quiet, size }) => ({
  name: { ...Fonts.titleMedium, marginTop: size.m },
  email: { color: quiet, marginBottom: size.xl },
}));
