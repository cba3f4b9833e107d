import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextInput } from 'react-native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useUserTask } from '#/ui/useUserTask';
import { PasswordInput } from '../signIn/accountInputs';
import { logOutLocally } from './handleLogout';
import { ProfileFrame } from './ProfileFrame';
import { newPasswordSchema } from './profileFields';
import { rememberAccount } from './rememberAccount';

const emptyForm = { oldPassword: '', newPassword: '', verifyPassword: '' };

/** Changes the password. This ends all logins, including the current one. */
export function ChangePasswordScreen() {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { profileChangePassword } = useApi();
  const newPasswordInput = useRef<TextInput>(null);
  const verifyPasswordInput = useRef<TextInput>(null);

  const { run: change, isBusy } = useUserTask(async ({ oldPassword, newPassword }: typeof emptyForm) => {
    const isSameAccount = rememberAccount();
    const answer = await profileChangePassword(oldPassword, newPassword);
    if (!answer || !isSameAccount()) return; // refused with an alert, or logged out in the meantime
    if (answer.success) {
      logOutLocally();
      return show({ title: '', message: t('change_password:changed') });
    }
    if (answer.code !== 'incorrect_password') throw new Error(`The password was refused: ${answer.code}`);
    show({ title: t('change_password:change_cta'), message: t('change_password:incorrect_password') });
  });

  return (
    <ProfileFrame headline={t('change_password:title')} paragraph={t('change_password:infotext')}>
      <AppForm initialValues={emptyForm} validationSchema={newPasswordSchema} onSubmit={change}>
        <PasswordInput
          name="oldPassword"
          placeholder={t('change_password:old_password')}
          onSubmitEditing={() => newPasswordInput.current?.focus()}
          submitOnEnter={false}
        />
        <PasswordInput
          isNew
          name="newPassword"
          forwardRef={newPasswordInput}
          placeholder={t('change_password:new_password')}
          onSubmitEditing={() => verifyPasswordInput.current?.focus()}
          submitOnEnter={false}
        />
        <PasswordInput
          isNew
          name="verifyPassword"
          forwardRef={verifyPasswordInput}
          placeholder={t('change_password:verify_password:titel')}
        />
        <AppSubmitButton text={t('change_password:change_cta')} disableWhenInvalid isSubmitting={isBusy} />
      </AppForm>
    </ProfileFrame>
  );
}
