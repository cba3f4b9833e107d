/*
 * Shows the registration form and creates the account in the cloud. Submitted values are checked
 * by the schema and go to the task in useRegistration, which adds the legal versions and the
 * locale before it calls profileRegister. A new account goes into the store, followed by the
 * signal that starts loading. An address that is already taken leads to the login with the typed
 * values instead. The accepted terms are read from the store twice: once for the button and once
 * for the task itself.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextInput } from 'react-native';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { accountActions, getTermsAccepted, loggedInSignal } from '#/core/account/accountSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { getLocale } from '#/i18n/locale';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { Terms } from '#/ui/Terms';
import { useUserTask } from '#/ui/useUserTask';
import { RegisterInfo } from '../intro/RegisterInfo';
import { QuestionWithLink } from '../QuestionWithLink';
import { registrationSchema } from './accountFields';
import { EmailInput, FirstNameInput, LastNameInput, PasswordInput } from './accountInputs';
import { SignInFrame } from './SignInFrame';
import { useIsOpen } from './useIsOpen';

/** The version of the legal texts that every registration accepts, even if the cloud shows a newer one. */
const LEGAL_VERSION = '2020-08-25';

/**
 * The form's type is derived from these initial values, so a new field has to be added here before
 * the task can send it.
 */
const emptyForm = { firstName: '', lastName: '', email: '', password: '' };
type RegistrationForm = typeof emptyForm;

export function RegisterScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const isAccepted = useSelector(getTermsAccepted);
  const { submit, isBusy } = useRegistration();
  // These let the keyboard's Enter key move from the first name through the last name and address
  // to the password, where Enter submits.
  const lastName = useRef<TextInput>(null);
  const email = useRef<TextInput>(null);
  const password = useRef<TextInput>(null);

  return (
    <SignInFrame
      overline={t('register:overline')}
      headline={t('register:title')}
      paragraph={t('register:infotext')}
    >
      <AppForm
        initialValues={emptyForm}
        validationSchema={registrationSchema}
        validateOnMount
        onSubmit={submit}
      >
        <FirstNameInput
          placeholder={t('register:first_name')}
          onSubmitEditing={() => lastName.current?.focus()}
        />
        <LastNameInput
          forwardRef={lastName}
          placeholder={t('register:last_name')}
          onSubmitEditing={() => email.current?.focus()}
        />
        <EmailInput
          forwardRef={email}
          placeholder={t('register:email')}
          onSubmitEditing={() => password.current?.focus()}
        />
        <PasswordInput isNew forwardRef={password} placeholder={t('register:password')} />
        <QuestionWithLink
          question={t('register:already_account')}
          link={t('register:login')}
          onPress={() => navigation.navigate(AuthRoute.LOGIN, undefined, { pop: true })}
        />
        <Terms />
        <AppSubmitButton
          text={t('register:create')}
          disableWhenInvalid
          disabled={!isAccepted}
          isSubmitting={isBusy}
        />
      </AppForm>
      <RegisterInfo />
    </SignInFrame>
  );
}

/**
 * Has to be used inside the screen, because useIsOpen follows the life of the component that calls
 * it.
 */
function useRegistration() {
  const { profileRegister } = useApi();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const isAccepted = useSelector(getTermsAccepted);
  const isOpen = useIsOpen();

  const { run, isBusy } = useUserTask(async (form: RegistrationForm) => {
    if (!isAccepted) return; // the keyboard can submit the form although the button is disabled
    const registration = {
      ...form,
      acceptedDataPrivacyPolicyVersion: LEGAL_VERSION,
      acceptedTermsOfUseVersion: LEGAL_VERSION,
      locale: await getLocale(),
    };
    // After a taken address, the handler returns undefined, so the check below ends the task. Any
    // other failure is thrown again and leaves the task.
    const account = await profileRegister(registration).catch((failure) => {
      if (!isAddressTaken(failure)) throw failure;
      // The user may have gone back during the request. Navigating now would pull them to the
      // login from wherever they are.
      if (!isOpen()) return;
      const { email, password } = form;
      navigation.navigate(AuthRoute.LOGIN, { auth: { email, password } }, { pop: true });
    });
    if (!account || !isOpen()) return; // refused, or the user has gone back
    // The account comes first, so that its token is already in the store when the signal arrives.
    dispatch(accountActions.setAccount(account));
    // Fetches the settings and then searches for devices, as after every login.
    dispatch(loggedInSignal());
  });
  return { submit: run, isBusy };
}

/**
 * Anything can be thrown, so undefined or an error without a status code also has to work here.
 * Both give false.
 */
const isAddressTaken = (failure: unknown): boolean =>
  (failure as { statusCode?: unknown } | undefined)?.statusCode === 409;
