import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getProfile } from '#/core/account/accountSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { Button } from '#/ui/Button';
import { useUserTask } from '#/ui/useUserTask';
import { ProfileFrame } from './ProfileFrame';

/** Has the cloud mail a link to the user's own address, with which a new password can be set. */
export function ForgotPasswordScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { email = '' } = useSelector(getProfile);
  const { profileRequestPasswordReset } = useApi();

  const { run: send, isBusy } = useUserTask(async () => {
    const answer = await profileRequestPasswordReset(email.trim());
    if (!answer) return; // refused, and the user knows why
    if (!answer.success) throw new Error('The cloud sends no mail');
    if (navigation.isFocused()) navigation.goBack();
  });

  return (
    <ProfileFrame headline={t('forgot_password:title')} paragraph={t('forgot_password:infotext')}>
      <Button text={t('forgot_password:emailme')} loading={isBusy} onPress={() => send()} />
    </ProfileFrame>
  );
}
