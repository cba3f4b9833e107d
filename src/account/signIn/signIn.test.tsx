/*
 * Runs the login, registration, confirmation and password screens in a browser, with a real
 * navigator and store but an invented cloud. Each test passes its answers to open(), which puts
 * them into the shared api object and renders the screens. It then types and clicks like a user
 * and checks the calls, the alerts and the account in the store. Answers that a test holds back
 * let it act while a request is still running.
 */
import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { accountActions } from '#/core/account/accountSlice';
import { isPhoneOffline } from '#/core/connectivity';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useDialogs } from '#/platform/dialogs';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { EmailVerificationScreen } from './EmailVerificationScreen';
import { ForgotPasswordAuthScreen } from './ForgotPasswordAuthScreen';
import { LoginScreen } from './LoginScreen';
import { RegisterScreen } from './RegisterScreen';

/**
 * Mock factories run before the rest of the module, so the objects they use have to be hoisted.
 * The screens get this same object in each test.
 */
const api = vi.hoisted(() => ({}) as Record<string, ReturnType<typeof vi.fn>>);
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
const changeSkin = vi.hoisted(() => vi.fn(async () => true));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));
vi.mock('#/i18n/locale', async (original) => ({
  ...(await original<object>()),
  getLocale: async () => 'de',
}));

// The phone counts as online unless a test overrides this for a single call.
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: vi.fn(async () => false) }));

const Stack = createStackNavigator();
/**
 * A refusal resolves with undefined instead of rejecting, and the login then ends without an alert
 * of its own.
 */
const REFUSED = undefined;
/**
 * A function, so that the rejected promise comes into being only when the call is made and
 * handled.
 */
const failWithoutNetwork = () => Promise.reject(new Error('no network'));

/**
 * Renders the navigator at the given route. Calls without an answer don't exist on the API, so a
 * screen that makes one fails.
 */
function open(route: string, answers: { [Name in keyof CloudApi]?: () => unknown }) {
  // The object has to be emptied and refilled, not replaced, because the mocked useApi returns
  // this very one.
  for (const name of Object.keys(api)) delete api[name];
  // The answer is worked out at each call, so a test can change a variable between two calls and
  // get a different result.
  for (const [name, answer] of Object.entries(answers)) api[name] = vi.fn(async () => answer());
  renderInKit(
    <AlertProvider>
      <NavigationContainer>
        <Stack.Navigator initialRouteName={route}>
          <Stack.Screen name={AuthRoute.LOGIN} component={LoginScreen} />
          <Stack.Screen name={AuthRoute.REGISTER} component={RegisterScreen} />
          <Stack.Screen name={AuthRoute.FORGOT_PASSWORD} component={ForgotPasswordAuthScreen} />
          <Stack.Screen name={AuthRoute.VERIFY} component={EmailVerificationScreen} />
        </Stack.Navigator>
      </NavigationContainer>
    </AlertProvider>,
  );
}

const email = () => page.getByPlaceholder('E-mail address');
const password = () => page.getByPlaceholder('Password');
/**
 * Exact matching keeps a name from also finding a button whose longer label contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const alerts = () => useDialogs.getState().dialogs.map(({ title }) => title);
const GENERAL_ERROR = 'Houston, we got a problem';

// The store and the dialogs outlive a test, so each one starts logged out and without alerts.
// mockClear forgets the calls of changeSkin but keeps its result.
beforeEach(() => {
  dispatch(accountActions.logout());
  useDialogs.setState({ dialogs: [] });
  changeSkin.mockClear();
});

/**
 * The spaces show the difference between the fields: they are cut from the address but belong to
 * the password.
 */
async function typeCredentials() {
  await userEvent.fill(email(), ' Kim@tovra.example ');
  await userEvent.fill(password(), ' long enough ');
}

const login = () => ({ accountToken: 'token' });
/**
 * With this flag, a login changes the skin before it stores the token, so calls of changeSkin show
 * how far it got.
 */
const settings = () => ({ configuration: { isVanteriBlackSkinUser: true } });

test('logs in only once, however often the user tries, and is busy until the account has loaded', async () => {
  // Takes over the promise's resolve function once profileLogin is called, so that the test
  // decides when the cloud answers.
  let answer = (_: unknown) => {};
  open(AuthRoute.LOGIN, {
    profileLogin: () => new Promise((resolve) => (answer = resolve)),
    getSettingsFromCloud: settings,
    profileGet: () => ({ id: 'kim', isConfirmedEmail: true }),
  });
  await expect.element(button('Log in')).toBeDisabled();
  await typeCredentials();
  // Three attempts are made before the first is answered. The click is forced because it would
  // otherwise wait for the button to be ready.
  await userEvent.keyboard('{Enter}{Enter}');
  await button('Log in').click({ force: true });
  answer(login());

  await expect
    .poll(() => getState().account)
    .toMatchObject({
      accountToken: 'token',
      isLoading: true,
      user: { id: 'kim', accountId: 'kim' },
    });
  // The account is stored by now, but still loading. Another Enter must not start a second login
  // in this state.
  await userEvent.click(password());
  await userEvent.keyboard('{Enter}');
  expect(changeSkin).toHaveBeenCalledOnce();
  expect(api.profileLogin!.mock.calls).toEqual([[{ email: 'Kim@tovra.example', password: ' long enough ' }]]);
  await expect.element(button('Log in')).toHaveAttribute('aria-busy', 'true');
});

// Each row names the one call that goes wrong and the alerts that should follow. Only rejected
// calls lead to an alert here.
test.each([
  ['the password is wrong', { profileLogin: () => REFUSED }, []],
  ['the cloud is out of reach', { profileLogin: failWithoutNetwork }, [GENERAL_ERROR]],
  ['the settings are refused', { getSettingsFromCloud: () => REFUSED }, []],
  ['the profile is refused', { profileGet: () => REFUSED }, []],
  ['the profile can’t be fetched', { profileGet: failWithoutNetwork }, [GENERAL_ERROR]],
])('keeps the user on the form and logged out if %s', async (_, failing, expectedAlerts) => {
  // The failing call is spread last, so it replaces the good answer of the same name.
  open(AuthRoute.LOGIN, { profileLogin: login, getSettingsFromCloud: settings, ...failing });
  await typeCredentials();
  await button('Log in').click();

  // Waits until the login has reached the failing call, since the steps before it succeed.
  const last = Object.keys(failing)[0]!;
  await expect.poll(() => api[last]!.mock.calls.length).toBe(1);
  // An empty list of alerts proves something only after the attempt has ended.
  await expect.element(button('Log in')).not.toHaveAttribute('aria-busy', 'true');
  expect(alerts()).toEqual(expectedAlerts);
  // In the later rows the cloud has already handed out a token. It must not be stored without the
  // settings and the profile.
  expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
  expect(changeSkin).not.toHaveBeenCalled();
  await expect.element(password()).toHaveValue(' long enough ');
});

async function typeNewAccount() {
  await userEvent.fill(page.getByPlaceholder('First name'), 'Kim');
  await typeCredentials();
}

test('registers only users who accept the terms, with the app’s language', async () => {
  const account = { accountToken: 'new', user: { isConfirmedEmail: false }, terms: false, isLoading: false };
  open(AuthRoute.REGISTER, { profileRegister: () => account });
  await typeNewAccount();
  // Enter submits from the password field even though the button is disabled, so this tests the
  // check inside the task.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Create account')).toBeDisabled();
  expect(api.profileRegister).not.toHaveBeenCalled();

  await page.getByRole('checkbox').click();
  await button('Create account').click();
  await expect.poll(() => getState().account.accountToken).toBe('new');
  expect(api.profileRegister!.mock.calls).toEqual([
    [
      {
        firstName: 'Kim',
        lastName: '',
        email: 'Kim@tovra.example',
        password: ' long enough ',
        acceptedTermsOfUseVersion: '2020-08-25',
        acceptedDataPrivacyPolicyVersion: '2020-08-25',
        locale: 'de',
      },
    ],
  ]);
});

// The second round returns to a login that already shows the first password, which must give way
// to the new one.
test('always moves to the login with the typed values if the address has an account', async () => {
  open(AuthRoute.LOGIN, { profileRegister: () => Promise.reject({ statusCode: 409 }) });
  for (const typed of ['long enough', 'quite another']) {
    await button('Sign up').click();
    dispatch(accountActions.setTermsAccepted(true));
    await userEvent.fill(page.getByPlaceholder('First name'), 'Kim');
    // The login stays mounted beneath the registration, so both have this field. The last one
    // belongs to the upper screen.
    await userEvent.fill(email().last(), ' Kim@tovra.example ');
    await userEvent.fill(password().last(), typed);
    await button('Create account').click();
    // Once the registration has gone, the fields below can be found without last().
    await expect.element(button('Create account')).not.toBeInTheDocument();
    await expect.element(button('Log in')).toBeEnabled();
    await expect.element(email()).toHaveValue('Kim@tovra.example');
    await expect.element(password()).toHaveValue(typed);
    await expect
      .element(page.getByText('There is already an account with this e-mail address'))
      .toBeVisible();
  }
  expect(alerts()).toEqual([]);
});

// Each row gives the screen to start on, the link to the tested one, and the call that is held
// back together with its late answer.
test.each([
  ['login', AuthRoute.REGISTER, 'Log in', 'profileGet', { id: 'kim', isConfirmedEmail: true }],
  ['registration', AuthRoute.LOGIN, 'Sign up', 'profileRegister', { accountToken: 'new', user: {} }],
] as const)('cancels a %s if the user goes back', async (_, below, link, slow, account) => {
  let answer = (_: unknown) => {};
  open(below, {
    profileLogin: login,
    getSettingsFromCloud: settings,
    [slow]: () => new Promise((resolve) => (answer = resolve)),
  });
  // The registration would send nothing without this. The login doesn't need it.
  dispatch(accountActions.setTermsAccepted(true));
  await button(link).click();
  if (link === 'Sign up') await userEvent.fill(page.getByPlaceholder('First name'), 'Kim');
  await userEvent.fill(email().last(), 'kim@tovra.example');
  await userEvent.fill(password().last(), 'long enough');
  await userEvent.keyboard('{Enter}');
  // The request has to be under way before the user goes back. Otherwise, there would be nothing
  // to cancel.
  await expect.poll(() => api[slow]!.mock.calls.length).toBe(1);

  await button('back').last().click();
  // Without last(), this waits until only the lower screen is left, whose field was never filled.
  await expect.element(email()).toHaveValue('');
  answer(account);
  // Lets the code that waits for the answer run first. Checked at once, the account would be
  // unchanged in any case.
  await new Promise((resolve) => setTimeout(resolve));
  expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
});

test('cancels a login even while the partner’s skin is loading', async () => {
  let finish = (_: boolean) => {};
  // Holds back the skin for one call, which stops the login after it has set isLoading but before
  // it stores the token.
  changeSkin.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  open(AuthRoute.REGISTER, {
    profileLogin: login,
    getSettingsFromCloud: settings,
    profileGet: () => ({ id: 'kim', isConfirmedEmail: true }),
  });
  await button('Log in').click();
  await userEvent.fill(email().last(), 'kim@tovra.example');
  await userEvent.fill(password().last(), 'long enough');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => changeSkin.mock.calls.length).toBe(1);
  await button('back').last().click();
  await expect.element(email()).toHaveValue('');
  finish(true);
  // The login takes isLoading back only after the skin has finished, so the state has to be
  // polled.
  await expect.poll(() => getState().account).toMatchObject({ accountToken: '', isLoading: false });
});

test.each([
  ['has accepted it', () => ({ success: true }), ['Confirm your e-mail address']],
  ['has refused it', () => REFUSED, []],
  ['is out of reach', failWithoutNetwork, [GENERAL_ERROR]],
])(
  'shows the right message about the confirmation e-mail if the cloud %s',
  async (_, answer, expectedAlerts) => {
    open(AuthRoute.VERIFY, { profileRequestConfirmationEmail: answer });
    await button('Send e-mail again').click();
    await expect.poll(() => api.profileRequestConfirmationEmail!.mock.calls.length).toBe(1);
    // The alert, or its absence, is checked only when the screen is no longer busy.
    await expect.element(button('I have confirmed my e-mail')).not.toHaveAttribute('aria-busy', 'true');
    expect(alerts()).toEqual(expectedAlerts);
  },
);

test('shows which address isn’t confirmed yet, and continues after it is confirmed', async () => {
  // Read anew at each call of profileGet, so the same answer first reports an unconfirmed address
  // and later a confirmed one.
  let isConfirmedEmail = false;
  dispatch(accountActions.setAccountToken('token'));
  open(AuthRoute.VERIFY, { profileGet: () => ({ email: 'kim@tovra.example', isConfirmedEmail }) });
  await button('I have confirmed my e-mail').click();
  await expect.element(page.getByText(/^kim@tovra.example has not been confirmed yet/)).toBeVisible();
  // Removes the first alert, so that the last check sees only what the second click causes.
  useDialogs.setState({ dialogs: [] });
  isConfirmedEmail = true;
  await button('I have confirmed my e-mail').click();
  await expect.poll(() => getState().account.user.isConfirmedEmail).toBe(true);
  expect(alerts()).toEqual([]);
});

test('doesn’t blame the cloud if the phone has no internet', async () => {
  // The request fails just as it does when the cloud is out of reach. Only this answer makes the
  // alert a different one.
  vi.mocked(isPhoneOffline).mockResolvedValueOnce(true);
  open(AuthRoute.VERIFY, { profileRequestConfirmationEmail: failWithoutNetwork });
  await button('Send e-mail again').click();
  await expect.poll(alerts).toEqual(['No internet connection']);
});

test('requests a new password with a lower-case address, and confirms this if the cloud agrees', async () => {
  let success = false;
  open(AuthRoute.FORGOT_PASSWORD, { profileRequestPasswordReset: () => ({ success }) });
  // The button works on an empty form and brings up the message, but nothing is sent.
  await button('Email me').click();
  await expect.element(page.getByText('Please enter your e-mail address')).toBeVisible();
  expect(api.profileRequestPasswordReset).not.toHaveBeenCalled();

  await userEvent.fill(email(), ' Kim@Tovra.example ');
  await userEvent.keyboard('{Enter}');
  // Only the request gets the lower-case address. The field keeps the capitals, as checked below.
  await expect.poll(() => api.profileRequestPasswordReset!.mock.calls).toEqual([['kim@tovra.example']]);
  // The call itself succeeded here, so an answer with success false has to be reported like a
  // failure.
  await expect.poll(alerts).toEqual([GENERAL_ERROR]);
  await expect.element(email()).toHaveValue('Kim@Tovra.example');

  useDialogs.setState({ dialogs: [] });
  success = true;
  await button('Email me').click();
  await expect.element(page.getByText(/We have sent you an e-mail/)).toBeVisible();
});
