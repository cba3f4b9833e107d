import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Keyboard } from 'react-native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { AppScreens } from '#/core/navigation/navigation';
import { AuthRoute } from '#/core/navigation/routes';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { Paragraph } from '#/ui/Paragraph';
import { useUserTask } from '#/ui/useUserTask';
import { QuestionWithLink } from '../QuestionWithLink';
import { passwordResetSchema } from './accountFields';
import { EmailInput } from './accountInputs';
import { SignInFrame } from './SignInFrame';

export function ForgotPasswordAuthScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { profileRequestPasswordReset } = useApi();
  const [isSent, setIsSent] = useState(false);
  const { run, isBusy } = useUserTask(async ({ email }: { email: string }) => {
    const answer = await profileRequestPasswordReset(email.toLowerCase());
    if (!answer) return; // refused with an alert
    if (!answer.success) throw new Error('The cloud did not send the email');
    setIsSent(true);
  });
  return (
    <SignInFrame overline={t('forgot_password:overline')} headline={t('forgot_password:title')}>
      {isSent ? (
        <Paragraph center accessibilityLiveRegion="polite" text={t('forgot_password:successtext')} />
      ) : (
        <AppForm initialValues={{ email: '' }} validationSchema={passwordResetSchema} onSubmit={run}>
          <Paragraph center text={t('forgot_password:infotext')} onPress={() => Keyboard.dismiss()} />
          <EmailInput placeholder={t('forgot_password:email')} submitOnEnter />
          <QuestionWithLink
            question={t('login:no_account')}
            link={t('login:signup')}
            onPress={() => navigation.navigate(AuthRoute.REGISTER, undefined, { pop: true })}
          />
          <AppSubmitButton text={t('forgot_password:emailme')} disableWhenInvalid isSubmitting={isBusy} />
        </AppForm>
      )}
    </SignInFrame>
  );
}
