import { useState } from 'react';
import { View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { ErrorCodes } from '#/devices/errorCodes';
import { wifiActions } from '#/devices/wifiSlice';
import type { OnboardingContext } from '#/onboarding/onboardingContext';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ScrollView } from '#/ui/scroll/ScrollView';
import { ListScreen } from '../ListScreen';
import { ErrorView } from './ErrorView';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';
import { StepLayout } from './StepLayout';
import { stepViews } from './stepViews';

const { changeSkin, syncNewDevice } = vi.hoisted(() => ({
  changeSkin: vi.fn(),
  syncNewDevice: vi.fn(async () => {}),
}));
vi.mock('#/communication/cloud/socket/socket');
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const SHIELD = '@pmr.vanteri.black.ledshield.rgb';

const events: unknown[] = [];
const record = (what: unknown) => () => void events.push(what);
const button = (name: string) => page.getByRole('button', { name, exact: true });
beforeEach(() => {
  events.length = 0;
  vi.clearAllMocks();
});

let shown: [OnboardingSteps, OnboardingContext];
function CurrentStep() {
  const [step, context] = shown;
  const View = stepViews[step]!;
  return <View step={step} context={context} send={(event) => events.push(event)} />;
}

interface OpenOptions extends Partial<OnboardingContext> {
  home?: ReturnType<typeof openTestControls>;
  themeId?: string;
}

/** Opens a step of the setup on top of the tabs, with a device of this product in the home. */
async function open(
  step: OnboardingSteps,
  productId: string,
  { home = openTestControls(), themeId = '1', ...known }: OpenOptions = {},
) {
  home.addDevice('new', {}, { productId, onboardingComplete: true });
  shown = [step, { ...known, device: { unit_id: 'new', product_id: productId } } as OnboardingContext];
  const screens = {
    [Route.TAB]: () => null,
    [ModalRoute.ONBOARDING]: CurrentStep,
    [ModalRoute.LIST]: ListScreen,
  };
  home.show(<TestScreens screens={screens} />, themeId);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(ModalRoute.ONBOARDING);
  return home;
}

test('an error that can be skipped offers that first, and ignores presses meant for the previous step', async () => {
  renderInKit(
    <ErrorView
      errorCode={ErrorCodes.CONNECT_TCP}
      onRetry={record('again')}
      onSkip={record('skip')}
      onInfo={record('help')}
    />,
  );
  await expect.element(button('Skip')).toBeDisabled();
  await button('Try again').click();
  await expect.element(button('Skip')).toBeEnabled();
  await button('Skip').click();
  await button('Do you need help?').click();
  expect(events).toEqual(['again', 'skip', 'help']);

  renderInKit(<ErrorView errorCode={ErrorCodes.UPDATE_FIRMWARE} onRetry={record('once more')} />);
  await button('Try again').click();
  expect(events.at(-1)).toBe('once more');
  await expect.element(button('Do you need help?')).not.toBeInTheDocument();
});

test.each([
  ['No device found', 'Try again', <SearchingErrorView key="" handleRetry={record('pressed')} />],
  ['Connect manually', 'Continue', <ConnectApManuallyView key="" onNext={record('pressed')} />],
  ['Connect device', 'Search again', <ConnectErrorView key="" />],
])('the screen "%s" continues with the button "%s"', async (headline, name, view) => {
  renderInKit(view);
  await expect.element(page.getByRole('heading', { name: headline })).toBeVisible();
  await button(name).click();
  expect(events).toEqual(name === 'Search again' ? [] : ['pressed']);
});

test('choosing another network clears the password, which is stored only if the user wants that', async () => {
  const home = openTestControls();
  home.store.dispatch(wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }));
  const networks = ['Home', 'Guests'].map((ssid) => ({ ssid, rssi: -40 }));
  const known = { ssid: 'Home', password: 'warm-welcome', bleUuid: 'new', networks };
  await open('WIFI_PROMPT', ProductIds.E27_RGB, { home, ...known });
  const password = page.getByPlaceholder('Wi-Fi password');
  await expect.element(password).toHaveValue('warm-welcome');
  // With this value, browsers don't fill in the account's password.
  await expect.element(password).toHaveAttribute('autocomplete', 'new-password');
  await page.getByText('Wi-Fi name').click();
  await page.getByText('Guests').click();
  await expect.element(password).toHaveValue('');
  await userEvent.fill(password, 'for guests');
  await button('Remember Wi-Fi').click();
  await button('Connect device').click();
  await expect.poll(() => events.at(-1)).toEqual({ type: 'SUBMIT' });
  expect(events.slice(-3, -1)).toEqual([
    { type: 'ENTER_SSID', data: 'Guests' },
    { type: 'ENTER_PASSWORD', data: 'for guests' },
  ]);
  expect(home.store.getState().wifi).toMatchObject({ ssid: 'Guests', password: '' });
});

test('the keyboard does not capitalise or correct network names and passwords', async () => {
  const expectNoCorrection = (field: Locator) =>
    expect
      .poll(() => ['autocapitalize', 'autocorrect'].map((name) => field.element().getAttribute(name)))
      .toEqual(['none', 'off']);
  await open('WIFI_PROMPT', ProductIds.E27_RGB, { ssid: '', password: '', networks: [] });
  await expectNoCorrection(page.getByPlaceholder('Wi-Fi name'));
  await expectNoCorrection(page.getByPlaceholder('Wi-Fi password'));

  const networks = [{ ssid: 'Home', rssi: -40 }];
  await open('WIFI_PROMPT', ProductIds.E27_RGB, { ssid: '', password: '', bleUuid: 'new', networks });
  await page.getByText('Wi-Fi name').click();
  await expectNoCorrection(page.getByPlaceholder('Wi-Fi name'));
});

test('Enter moves from the network name to the password, and then submits the form', async () => {
  await open('WIFI_PROMPT', ProductIds.E27_RGB, { ssid: '', password: '', networks: [] });
  await userEvent.fill(page.getByPlaceholder('Wi-Fi name'), 'Hidden');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByPlaceholder('Wi-Fi password')).toHaveFocus();
  await userEvent.keyboard('warm-welcome{Enter}');
  await expect
    .poll(() => events)
    .toEqual([
      { type: 'ENTER_SSID', data: 'Hidden' },
      { type: 'ENTER_PASSWORD', data: 'warm-welcome' },
      { type: 'SUBMIT' },
    ]);
});

test('a new LED strip measures its length once, and the setup continues', async () => {
  const { takeSent } = await open('LENGTH_DETECTION', ProductIds.LED_STRIP_RGBCW);
  const next = button('Next').element() as HTMLElement;
  next.click();
  next.click();
  await expect.poll(() => events).toEqual([{ type: 'NEXT' }]);
  expect(takeSent()).toEqual([
    ['new', { type: 'request', length_detection: 1 }, { disableOnErrorDisconnection: true }],
  ]);
});

test.each([
  ['applies', 'the partner only', '1', [['4']]],
  ['does not apply', 'both brands', '1', []],
  ['keeps', 'the partner only', '4', []],
])('the setup %s the partner skin if the user has devices of %s', async (_, owned, themeId, skins) => {
  const home = openTestControls();
  if (owned === 'both brands') home.addDevice('lamp', {}, { onboardingComplete: true });
  await open('FINISHED', SHIELD, { home, themeId });
  await button('Finish setup').click();
  await expect.poll(() => getIsVanteriBlackSkinUser(home.store.getState())).toBe(true);
  expect(navigationRef.getCurrentRoute()?.name).toBe(Route.TAB);
  expect(changeSkin.mock.calls).toEqual(skins);
});

test('finishing a setup syncs the device once, and changes the skin only for partner devices', async () => {
  const { store } = await open('FINISHED', ProductIds.E27_RGB);
  let end = () => {};
  syncNewDevice.mockReturnValueOnce(new Promise((resolve) => (end = resolve)));
  const finish = button('Finish setup').element() as HTMLElement;
  finish.click();
  finish.click();
  await expect.poll(() => finish.ariaBusy).toBe('true');
  finish.click();
  end();
  await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(Route.TAB);
  expect(syncNewDevice.mock.calls).toEqual([['new']]);
  expect([changeSkin.mock.calls, getIsVanteriBlackSkinUser(store.getState())]).toEqual([[], false]);
});

function LongSteps() {
  const [headline, setHeadline] = useState('First');
  return (
    <View style={{ height: 300 }}>
      <ScrollView>
        <StepLayout headline={headline}>
          <View style={{ height: 900 }} />
          <Button text="Next" onPress={() => setHeadline('Second')} />
        </StepLayout>
      </ScrollView>
    </View>
  );
}

test('a step starts at the top, even if the previous one was scrolled down', async () => {
  renderInKit(<LongSteps />);
  await userEvent.click(button('Next'));
  const top = () => page.getByRole('heading', { name: 'Second' }).element().getBoundingClientRect().top;
  await expect.poll(top).toBeGreaterThanOrEqual(0);
});
