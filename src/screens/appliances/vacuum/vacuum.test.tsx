import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceErrorModal } from './DeviceErrorModal';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from './VacuumCleanerGroupControlsWidget';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({}) }));

const Stack = createStackNavigator();
const record = { productId: ProductIds.ZR2, hardwareRevision: '2' };
const state = { workingmode: 3, suction: 3, beeping: 'off', errors: ['FAULT_NONE'], watertank: 'out' };
let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  home = openTestControls();
  for (const id of ['one', 'two']) home.addDevice(id, state, record);
});
afterEach(() => vi.useRealTimers());

const show = (children: React.ReactNode) =>
  home.show(
    <NavigationContainer>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="below">{() => children}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
const showVacuum = (localDeviceId: string) =>
  show(<VacuumAllControlWidget entity={{ localDeviceId, name: localDeviceId, ...record } as DeviceRecord} />);
const showFault = (params: object) =>
  home.show(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="fault" component={DeviceErrorModal} initialParams={params} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
function showGroup(localDeviceIds: string[]) {
  home.addGroup('all', localDeviceIds);
  show(<VacuumCleanerGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
}
const button = (name: string | RegExp) => page.getByRole('button', { name });
const sent = () => home.takeSent().map(([to, { type: _type, ...message }]) => [to, message]);
/** Returns a function for `expect.poll`. Each call returns all messages sent so far, not only the new ones. */
function collectSent() {
  const messages: unknown[] = [];
  return () => {
    messages.push(...sent());
    return messages;
  };
}
/** Fakes only `Date` and the timeouts of the app. Other fake timers would stop the browser's own waits. */
const fakeClock = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });

test('the dock button looks disabled while the vacuum is charging, whatever its mode', async () => {
  home.report('one', { workingstatus: 11 });
  showVacuum('one');
  await expect.element(button('DOCK')).toBeDisabled();
  const opacityOf = (name: string) =>
    Math.min(
      ...[...button(name).element().querySelectorAll('*')].map((part) =>
        Number(getComputedStyle(part).opacity),
      ),
    );
  expect(opacityOf('DOCK')).toBeLessThan(opacityOf('FIND'));
});

test('sends the first of several quick mode changes at once, and the last after a second', async () => {
  showVacuum('one');
  await button('PUVRA MODE: Smart Puvr').click();
  await expect.element(button('Spot')).toBeVisible();
  await vi.waitFor(() => expect(button('Corners & Edges').element().checkVisibility()).toBe(true));
  const [spot, edges, eco] = ['Spot', 'Corners & Edges', 'Surface Eco'].map(
    (name) => button(name).element() as HTMLElement,
  );
  fakeClock();
  spot!.click();
  vi.advanceTimersByTime(400);
  edges!.click();
  vi.advanceTimersByTime(400);
  eco!.click();
  vi.advanceTimersByTime(999);
  expect(sent()).toEqual([['one', { workingmode: 6 }]]);
  vi.advanceTimersByTime(1);
  expect(sent()).toEqual([['one', { workingmode: 2 }]]);
});

test('each vacuum stops beeping, even after its screen was closed', async () => {
  fakeClock();
  for (const id of ['one', 'two']) {
    showVacuum(id);
    await vi.waitFor(() => expect(button('FIND').query()).not.toBeNull());
    (button('FIND').element() as HTMLElement).click();
    vi.advanceTimersByTime(5000);
  }
  expect(sent()).toEqual([
    ['one', { beeping: 'on' }],
    ['two', { beeping: 'on' }],
  ]);
  vi.advanceTimersByTime(20_000);
  expect(sent()).toEqual([
    ['one', { beeping: 'off' }],
    ['two', { beeping: 'off' }],
  ]);
});

test.each([
  ['its screen', () => showVacuum('one'), 'FIND'],
  ['its fault screen', () => showFault({ error: 'FAULT_CLIFF', localDeviceId: 'one' }), 'Find one'],
  ['a group', () => showGroup(['one']), 'FIND'],
])('beeping started from %s ends with the next press or after 20 seconds', async (_, open, find) => {
  fakeClock();
  open();
  await vi.waitFor(() => expect(button(find).query()).not.toBeNull());
  const press = () => (button(find).element() as HTMLElement).click();
  const reportBeeping = (beeping: string) => changeAndDraw(() => home.report('one', { beeping }));
  press();
  vi.advanceTimersByTime(20_000);
  expect(sent()).toEqual([
    ['one', { beeping: 'on' }],
    ['one', { beeping: 'off' }],
  ]);

  await reportBeeping('on'); // started by another phone
  press();
  await reportBeeping('off');
  vi.advanceTimersByTime(20_000);
  expect(sent()).toEqual([['one', { beeping: 'off' }]]);
});

test('the vacuum drives only while a direction is held', async () => {
  showVacuum('one');
  await button('REMOTE').click();
  const [back, right] = ['Drive back', 'Turn right'].map((name) => button(name).element() as HTMLElement);
  const { x, y, width, height } = right!.getBoundingClientRect();
  const at = { clientX: x + width * 0.6, clientY: y + height / 2, bubbles: true, buttons: 1 };
  back!.focus(); // as if it had been pressed before
  right!.dispatchEvent(new MouseEvent('mousedown', at));
  right!.focus();
  right!.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: at.clientX + 3 }));
  expect(sent()).toEqual([['one', { direction: 3 }]]);
  right!.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: at.clientX + 200 }));
  expect(sent()).toEqual([['one', { cleaning: 'off' }]]);
  right!.dispatchEvent(new MouseEvent('mouseup', at));

  const isStopping = () => back!.ariaDisabled === 'true';
  await expect.poll(isStopping).toBe(true);
  await expect.poll(isStopping).toBe(false);
  back!.focus();
  await userEvent.keyboard('{Enter>}');
  showVacuum('two'); // leaves the screen while the key is down
  await expect.poll(collectSent()).toEqual([
    ['one', { direction: 2 }],
    ['one', { cleaning: 'off' }],
  ]);
});

test('the right arrow can still be pressed while the Wi-Fi strength is shown', async () => {
  const wifi = { wifi_parameters: { rssi: -48 } };
  home.addDevice('near', { ...state, ...wifi }, { ...record, isWifiSignalStrengthIndicatorVisible: true });
  showVacuum('near');
  await button('REMOTE').click();
  const right = button('Turn right').element();
  const { x, y, width, height } = right.querySelector('svg')!.getBoundingClientRect();
  const pressed = document.elementFromPoint(x + width / 2, y + height / 2);
  expect(right.contains(pressed)).toBe(true);
});

test('a closed fault stays hidden until a different one is reported', async () => {
  home.report('one', { errors: ['FAULT_CLIFF'] });
  showVacuum('one');
  await button('Close').click();
  await expect.element(page.getByText('Sensor dirty')).not.toBeInTheDocument();
  home.report('one', { errors: ['FAULT_LOWPOWER'] });
  await expect.element(page.getByText('Low battery')).toBeVisible();
});

test('a group sends to all reachable members, even if their current values differ', async () => {
  home.addDevice('away', state, record);
  home.connect('away', { status: 'offline' });
  home.report('two', { workingmode: 6 });
  showGroup(['one', 'two', 'away']);
  await button('PUVRA MODE').click();
  await button('Corners & Edges').click();
  await expect.poll(collectSent()).toEqual([
    ['one', { workingmode: 4 }],
    ['two', { workingmode: 4 }],
  ]);
});
