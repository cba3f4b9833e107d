import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextInput } from 'react-native';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { Credentials } from '#/communication/cloud/api/authService';
import { getLoading } from '#/core/account/accountSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { AuthRoute } from '#/core/navigation/routes';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useSkinChange } from '#/ui/theme/useSkinChange';
import { useUserTask } from '#/ui/useUserTask';
import { RegisterInfo } from '../intro/RegisterInfo';
import { QuestionWithLink } from '../QuestionWithLink';
import { TextLink } from '../TextLink';
import { loginSchema } from './accountFields';
import { EmailInput, PasswordInput } from './accountInputs';
import { logIn } from './logIn';
import { SignInFrame } from './SignInFrame';
import { useIsOpen } from './useIsOpen';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The address and password typed during a registration, if the address already has an account. */
    AuthLogin: { auth?: Credentials } | undefined;
  }
}

export function LoginScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const auth = useRoute<RouteProp<AppScreens, typeof AuthRoute.LOGIN>>().params?.auth;
  const { submit, isBusy } = useLogin();
  const password = useRef<TextInput>(null);

  return (
    <SignInFrame
      overline={t('login:overline')}
      headline={t('login:title')}
      paragraph={t(auth ? 'register:error:mailTaken' : 'login:infotext')}
    >
      <AppForm
        key={JSON.stringify(auth)} // resets the form if the screen was already open
        initialValues={{ email: auth?.email.trim() ?? '', password: auth?.password ?? '' }}
        validationSchema={loginSchema}
        validateOnMount
        onSubmit={submit}
      >
        <EmailInput placeholder={t('login:email')} onSubmitEditing={() => password.current?.focus()} />
        <PasswordInput forwardRef={password} placeholder={t('register:password')} />
        <TextLink
          text={t('login:forgot_password')}
          onPress={() => navigation.navigate(AuthRoute.FORGOT_PASSWORD)}
          containerStyle={{ alignSelf: 'center' }}
        />
        <AppSubmitButton text={t('login:login')} disableWhenInvalid isSubmitting={isBusy} />
      </AppForm>
      <QuestionWithLink
        question={t('login:no_account')}
        link={t('login:signup')}
        onPress={() => navigation.navigate(AuthRoute.REGISTER, undefined, { pop: true })}
      />
      <RegisterInfo />
    </SignInFrame>
  );
}

/** Returns a function that logs in. `isBusy` is true until the account has loaded or the login has failed. */
function useLogin() {
  const api = useApi();
  const changeSkin = useSkinChange();
  const isLoading = useSelector(getLoading);
  const isOpen = useIsOpen();
  const { run, isBusy } = useUserTask(async (credentials: Credentials) => {
    if (!isLoading) await logIn(credentials, api, () => changeSkin(ThemeVariants.VANTERI), isOpen);
  });
  return { submit: run, isBusy: isBusy || isLoading };
}
