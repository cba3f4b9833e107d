import { page, userEvent } from 'vitest/browser';
import { EmailVerificationScreen } from '#/account/signIn/EmailVerificationScreen';
import { ForgotPasswordAuthScreen } from '#/account/signIn/ForgotPasswordAuthScreen';
import { LoginScreen } from '#/account/signIn/LoginScreen';
import { RegisterScreen } from '#/account/signIn/RegisterScreen';
import { accountActions } from '#/core/account/accountSlice';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { useDialogs } from '#/platform/dialogs';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';

const screens = {
  [AuthRoute.LOGIN]: <LoginScreen />,
  [AuthRoute.REGISTER]: <RegisterScreen />,
  [AuthRoute.FORGOT_PASSWORD]: <ForgotPasswordAuthScreen />,
  [AuthRoute.VERIFY]: <EmailVerificationScreen />,
};

/**
 * Opens one of the screens for users without a login. Links lead to the others, as in the app. Before that, it logs out the
 * user of an earlier test, because all tests of a file use the kit's store.
 */
export function openWithoutLogin(route: keyof typeof screens): void {
  dispatch(accountActions.logout());
  useDialogs.setState({ dialogs: [] });
  renderInKit(
    <AlertProvider>
      <TestScreens screens={screens} initialRoute={route} />
    </AlertProvider>,
  );
}

/**
 * Returns the titles of all open alerts. If the cloud refuses a request, the real API shows an alert and returns nothing. The
 * mocked API of these tests shows none, so all of these alerts come from the screens.
 */
export const listAlerts = () => useDialogs.getState().dialogs.map(({ title }) => title);

// The screens below the open one are still on the page, so these are the last fields with these names.
export const emailField = page.getByPlaceholder('E-mail address').last();
export const passwordField = page.getByPlaceholder('Password').last();

export async function typeCredentials({ email = 'kim@tovra.example', password = 'long enough' } = {}) {
  await userEvent.fill(emailField, email);
  await userEvent.fill(passwordField, password);
}
