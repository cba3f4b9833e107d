import { useRoute } from '@react-navigation/native';
import { Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import Toast from 'react-native-toast-message';
import { Provider } from 'react-redux';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSlices } from '#/control/testing/openTestControls';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { keepDeepLink } from '#/platform/deepLink';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { Navigation } from './Navigation';

const ShowParams = () => {
  const { name, params } = useRoute();
  return <Text>{`${name} ${JSON.stringify(params)}`}</Text>;
};
vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>verification</Text> }));
vi.mock('./screens', async () => {
  const { ModalRoute, Route, SettingRoute } = await import('#/core/navigation/routes');
  const screen = (component: () => React.ReactNode) => ({ component, load: async () => component });
  return {
    tabScreens: {
      [Route.DEVICES_GROUPS_ROOMS]: screen(() => <Text>tabs</Text>),
      [Route.SETTING]: screen(() => <Text>settings</Text>),
    },
    modalScreens: { [ModalRoute.ERROR]: screen(() => <ShowParams />) },
    settingsScreens: { [SettingRoute.ALEXA]: screen(() => <ShowParams />) },
    filterScreens: {},
  };
});

const account = (accountToken: string, isConfirmedEmail = false, isLoading = false): AccountState => ({
  accountToken,
  user: { isConfirmedEmail },
  terms: false,
  isLoading,
});

function start(of: AccountState) {
  const store = createTestStore(homeSlices);
  store.dispatch(accountActions.setAccount(of));
  drawPage(
    <PhoneScreen>
      <Provider store={store}>
        <SafeAreaProvider>
          <Navigation />
        </SafeAreaProvider>
      </Provider>
    </PhoneScreen>,
  );
  return store;
}

test.each([
  ['intro', account('')],
  ['intro', account('token', true, true)],
  ['verification', account('token')],
  ['tabs', account('token', true)],
])('shows the %s for %j', async (shown, of) => {
  start(of);
  await expect.element(page.getByText(shown)).toBeVisible();
});

test.each([
  ['/modal_error/E%2F3/lamp-1', 'ModalError {"error":"E/3","localDeviceId":"lamp-1"}'],
  ['/link/alexa?code=a&state=b', 'SettingAlexa {"code":"a","state":"b"}'],
])(
  'a link opens %s once, as soon as the user is logged in; the back key leads to the tabs',
  async (link, screen) => {
    const home = window.location.href;
    history.replaceState(null, '', link);
    keepDeepLink();
    const { pathname, search } = window.location;
    expect(pathname + search).toBe('/');
    const { dispatch } = start(account(''));
    await expect.element(page.getByText('intro')).toBeVisible();
    dispatch(accountActions.setAccount(account('token', true)));
    await expect.element(page.getByText(screen)).toBeVisible();
    history.replaceState(null, '', home);
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByText(screen)).not.toBeInTheDocument();
    await expect.element(page.getByText('tabs')).toBeVisible();
  },
);

test('code outside the screens can open a screen, even before any has been rendered', async () => {
  navigate(Route.SETTING);
  start(account('token', true));
  await expect.element(page.getByText('tabs')).toBeVisible();
  navigate(SettingRoute.ALEXA);
  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

test('a tab that the user has left is invisible and out of reach behind the open one', async () => {
  start(account('token', true));
  const first = page.getByText('tabs');
  await expect.element(first).toBeVisible();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByText('settings')).toBeVisible();
  const left = first.element().closest('[inert]');
  expect(left && getComputedStyle(left).opacity).toBe('0');
});

test('a click on a tab counts even if the mouse moves', async () => {
  start(account('token', true));
  const tab = page.getByRole('tab', { name: 'Settings' });
  const [sourcePosition, targetPosition] = [10, 30].map((x) => ({ x, y: 10 }));
  await userEvent.dragAndDrop(tab, tab, { sourcePosition, targetPosition, steps: 4 });
  await expect.element(tab).toHaveAttribute('aria-selected', 'true');
});

test('a toast appears above the tabs, and does not cover the heading of a screen', async () => {
  start(account('token', true));
  const tabs = page.getByRole('tablist');
  await expect.element(tabs).toBeVisible();
  Toast.show({ type: CUSTOM_TOAST_VARIANTS.SUCCESS, text1: 'Connected to device', autoHide: false });
  const boxOf = (locator: typeof tabs) => locator.element().getBoundingClientRect();
  const notice = page.getByRole('alert');
  await expect.poll(() => notice.query() && boxOf(notice).bottom < boxOf(tabs).top).toBe(true);
  expect(boxOf(notice).top).toBeGreaterThan(window.innerHeight / 2);
  Toast.hide();
});

test('a second tap on a button that closes a form does not reach the screen below', async () => {
  start(account('token', true));
  const below = page.getByText('tabs');
  await expect.element(below).toBeVisible();
  const { x, y } = below.element().getBoundingClientRect();
  const isInReach = () => below.element().contains(document.elementFromPoint(x + 1, y + 1));
  navigate(ModalRoute.ERROR, { error: 'E3', localDeviceId: 'lamp-1' });
  await expect.element(page.getByText('ModalError')).toBeVisible();
  await expect.poll(isInReach).toBe(false);
  navigationRef.goBack();
  redraw();
  expect(isInReach()).toBe(false);
  await expect.poll(isInReach).toBe(true);
});
