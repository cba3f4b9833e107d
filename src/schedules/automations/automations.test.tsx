import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { RequestFailure } from '#/core/requests/request';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation, DeviceServiceState } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { AddNewAutomationScreen } from './AddNewAutomationScreen';
import { AutomationScreen } from './AutomationScreen';
import { EditActionScreen } from './EditActionScreen';
import { EditAutomationScreen } from './EditAutomationScreen';
import { EditTriggerScreen } from './EditTriggerScreen';

vi.mock('#/communication/cloud/socket/socket');

const rendered = vi.hoisted(() => vi.fn());
vi.mock('#/icons', async (load) => ({
  ...(await load<object>()),
  KebabMenuIcon: () => {
    rendered();
    return <div style={{ width: 24, height: 24 }} />;
  },
}));

const screens = {
  List: AutomationScreen,
  [ModalRoute.ADD_AUTOMATION]: AddNewAutomationScreen,
  [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen,
  [ModalRoute.EDIT_TRIGGER]: EditTriggerScreen,
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  // Placeholders for the lists of devices and whites.
  [ModalRoute.SELECT_DEVICES]: () => null,
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: () => null,
};

let home: ReturnType<typeof openTestControls>;
const save = vi.spyOn(AutomationService, 'saveAutomation');
vi.spyOn(cloudService, 'syncDataFromCloud').mockResolvedValue({ configuration: {} });
const rejectNextSave = (message: string) =>
  save.mockRejectedValueOnce(new RequestFailure('400', '', { status: 400, headers: {}, data: { message } }));
const DUPLICATE = 'Duplicate device state trigger found';

beforeEach(() => {
  rendered.mockClear();
  save.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {});
  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
});

const automation = (id: string): Automation => ({
  id,
  name: id,
  isEnabled: true,
  triggers: [
    { name: 'Noon', timer: { dayOfWeek: [1], hour: '12', minute: '0', second: '00', timeZone: 'UTC' } },
  ],
  actions: [
    {
      name: 'Light',
      entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
      service: { deviceType: 'light', state: { status: 'on' } },
    },
  ],
  conditions: [
    {
      name: 'kept',
      sun: { latitude: 1, longitude: 2, timeZone: 'UTC', sunSet: { offset: '+', dayOfWeek: [1] } },
    },
  ],
});

async function open(...ids: string[]) {
  for (const id of ids) home.store.dispatch(automationActions.addAutomation(automation(id)));
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
/** Presses a row, and passes a choice to the handler that the opened screen would call. */
async function pick(row: RegExp, handler: string, choice: unknown) {
  await userEvent.click(page.getByRole('button', { name: row }));
  const params = navigationRef.getCurrentRoute()!.params as Record<string, (choice: unknown) => void>;
  navigationRef.goBack();
  params[handler]!(choice);
}
const pickDevices = (...ids: string[]) =>
  pick(
    /^Devices/,
    'handleSelectDevices',
    ids.map((id) => home.store.getState().devices[id]),
  );
const stored = (id: string) => home.store.getState().automations[id];
const closeAlert = async (title: string) => {
  await expect.element(page.getByRole('alertdialog', { name: title })).toBeVisible();
  await userEvent.click(button('OK'));
};

test('a switch renders only its own row, and goes back if the cloud refuses', async () => {
  await open(...Array.from({ length: 100 }, (_, index) => `Rule ${index}`));
  const first = page.getByRole('switch', { name: 'Rule 0', exact: true });
  await expect.element(first).toBeChecked();
  await expect.poll(() => rendered.mock.calls.length).toBe(100);
  rendered.mockClear();
  await userEvent.click(first);
  await expect.poll(() => stored('Rule 0')?.isEnabled).toBe(false);
  // The row renders once for the user's choice, once for the store, and once when saving has ended.
  expect(rendered.mock.calls.length).toBeLessThanOrEqual(3);

  rejectNextSave(DUPLICATE);
  await userEvent.click(first);
  await closeAlert('Automation service error occured');
  await expect.element(first).not.toBeChecked();
  expect(stored('Rule 0')?.isEnabled).toBe(false);
});

test('a switch shows that its change is being saved', async () => {
  await open('Rule');
  let answer = () => {};
  save.mockReturnValueOnce(new Promise<void>((resolve) => (answer = resolve)));
  await userEvent.click(page.getByRole('switch'));
  const saving = page.getByRole('progressbar', { name: 'saving' });
  await expect.element(saving).toBeVisible();
  expect(stored('Rule')?.isEnabled).toBe(true);
  await expect.poll(() => save.mock.calls.length).toBe(1);
  answer();
  await expect.element(saving).not.toBeInTheDocument();
  expect(stored('Rule')?.isEnabled).toBe(false);
});

test('the menu of the last row fits on the screen, and can remove its automation', async () => {
  await open(...Array.from({ length: 9 }, (_, index) => `Rule ${index}`));
  await userEvent.click(button('menu Rule 8'));
  const remove = button('Remove automation');
  await expect.element(remove).toBeVisible();
  await expect.poll(() => remove.element().getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth);
  expect(remove.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
  await userEvent.click(remove);
  await expect.poll(() => stored('Rule 8')).toBeUndefined();
  await expect.element(remove).not.toBeInTheDocument();
});

test('newly chosen devices replace the old ones, with one action for each type; conditions stay', async () => {
  await open('Rule');
  const { updateAutomation } = automationActions;
  const rule = automation('Rule');
  rule.actions[0]!.entityInfo.push({ localDeviceId: 'gone', productId: ProductIds.E27_RGB });
  home.store.dispatch(updateAutomation({ ...rule, soundEnabled: true }));
  await userEvent.click(button('Rule'));
  await userEvent.click(page.getByRole('button', { name: /^Light/ }));
  await pickDevices('lamp', 'vacuum');
  await userEvent.click(button('Save action'));
  await userEvent.click(button('Save automation'));
  await expect.poll(() => stored('Rule')?.actions).toHaveLength(2);
  const { entityInfo } = automation('Rule').actions[0]!;
  const light = { deviceType: 'light', state: { status: 'on', fade: { in: 0 } } };
  expect(stored('Rule')).toMatchObject({
    ...automation('Rule'),
    actions: [
      { name: 'Light', entityInfo, service: light },
      { name: 'Light', service: { deviceType: 'vacuumrobot', state: { cleaning: 'off' } } },
    ],
  });
  // No action plays a sound any more.
  expect(stored('Rule')).not.toHaveProperty('soundEnabled');
  expect(navigationRef.getCurrentRoute()?.name).toBe('List');
});

const red = { color: { red: 255, green: 0, blue: 0 } };

async function editAction(state: DeviceServiceState, ...products: string[]) {
  for (const productId of products) home.addDevice(productId, {}, { productId });
  const entityInfo = products.map((productId) => ({ localDeviceId: productId, productId }));
  const service = { deviceType: 'light', state: { status: 'on' as const, ...state, fade: { in: 0 } } };
  const action = { name: 'Light', entityInfo, service };
  const handleSubmitAction = vi.fn();
  await open();
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
  const save = async () => {
    await userEvent.click(button('Save action'));
    return (handleSubmitAction.mock.lastCall as [typeof action])[0];
  };
  return { action, save };
}

test.each<[string, DeviceServiceState]>([
  [ProductIds.E27, red],
  [ProductIds.E27, { sceneId: 108 }],
  [ProductIds.G95, { temperature: 6500 }],
  [ProductIds.VANTERI_BLACK_SHIELD, { temperature: 4000 }],
  [ProductIds.AIR_PUVRA, { sceneId: 108 }],
])('a %s that replaces a colour lamp does not take over %j', async (productId, light) => {
  home.addDevice('other', {}, { productId });
  const { save } = await editAction(light, ProductIds.E27_RGB);
  await pickDevices('other');
  const { state } = (await save()).service;
  expect(state).not.toMatchObject(light);
  expect(state.status).toBe('on');
});

test('a colour comes back with a lamp that can show it, unless a white was chosen in the meantime', async () => {
  const { save } = await editAction(red, ProductIds.E27_RGB);
  home.addDevice('white', {}, { productId: ProductIds.E27 });
  await pickDevices('white');
  await pickDevices(ProductIds.E27_RGB);
  await expect.element(button('delete Red')).toBeVisible();
  await pickDevices('white');
  await pick(/^White/, 'handleSelectColorTemperature', 502);
  await pickDevices(ProductIds.E27_RGB);
  expect((await save()).service.state).toEqual({ status: 'on', temperature: 4000, fade: { in: 0 } });
});

test('a colour for several types of lamps is kept when its action is saved again, and can be removed', async () => {
  const { action, save } = await editAction(red, ProductIds.E27_RGB, ProductIds.E27);
  expect(await save()).toEqual(action);
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction: vi.fn() });
  await userEvent.click(button('delete Red'));
  await expect.element(button('delete Red')).not.toBeInTheDocument();
});

test('renaming an automation keeps the changes that another phone has made', async () => {
  await open('Rule');
  await userEvent.click(button('Rule'));
  await userEvent.fill(page.getByRole('textbox'), 'Lunch');
  const theirs = { ...automation('Rule'), isEnabled: false, triggers: [], soundEnabled: true };
  home.store.dispatch(automationActions.updateAutomation(theirs));
  await userEvent.click(button('Save automation'));
  await expect.poll(() => stored('Rule')).toEqual({ ...theirs, name: 'Lunch' });
});

test('a removed device does not reduce the number of available devices', async () => {
  home.addDevice('free', {}, { onboardingComplete: true });
  await open('Rule');
  const rule = automation('Rule');
  rule.actions[0]!.entityInfo.push({ localDeviceId: 'gone', productId: ProductIds.E27_RGB });
  home.store.dispatch(automationActions.updateAutomation(rule));
  await userEvent.click(button('Rule'));
  await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  await expect.element(page.getByText('Add new action')).toBeVisible();
});

test('an open form drops devices that another phone removes, and cannot be saved without any', async () => {
  await open('Rule');
  await userEvent.click(button('Rule'));
  await expect.element(button('Save automation')).toBeEnabled();
  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices.lamp!));
  await expect.element(page.getByRole('button', { name: /^Light/ })).not.toBeInTheDocument();
  await expect.element(button('Save automation')).toBeDisabled();
});

test('a refused automation is not stored, and its form stays open with its content', async () => {
  await open('Rule');
  navigate(ModalRoute.EDIT_AUTOMATION, { automationId: 'Rule', deviceCount: 1 });
  await userEvent.fill(page.getByLabelText('Name').last(), 'Evening');
  rejectNextSave(DUPLICATE);
  await userEvent.click(button('Save automation'));
  await closeAlert('Duplicate trigger');
  await expect.element(page.getByLabelText('Name').last()).toHaveValue('Evening');
  expect(stored('Rule')?.name).toBe('Rule');
  await userEvent.dblClick(button('Save automation'));
  await expect.poll(() => stored('Rule')?.name).toBe('Evening');
  expect(save).toHaveBeenCalledTimes(2);
});
