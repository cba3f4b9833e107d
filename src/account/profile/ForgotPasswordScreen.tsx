import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getProfile } from '#/core/account/accountSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { Button } from '#/ui/Button';
import { useUserTask } from '#/ui/useUserTask';
import { ProfileFrame } from './ProfileFrame';

/** Requests an e-mail to the user's own address, with a link for setting a new password. */
export function ForgotPasswordScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const email = useSelector(getProfile).email?.trim() ?? '';
  const { show } = useAlert();
  const { profileRequestPasswordReset } = useApi();

  const { run: send, isBusy } = useUserTask(async () => {
    const answer = await profileRequestPasswordReset(email);
    if (!answer) return; // refused with an alert
    if (!answer.success) throw new Error('The cloud did not send the email');
    if (navigation.isFocused()) navigation.goBack();
    show({ title: t('forgot_password:title'), message: t('forgot_password:successtext') });
  });

  return (
    <ProfileFrame
      headline={t('forgot_password:title')}
      paragraph={email && t('forgot_password:to_own_address', { email })}
    >
      <Button text={t('forgot_password:emailme')} disabled={!email} loading={isBusy} onPress={() => send()} />
    </ProfileFrame>
  );
}
