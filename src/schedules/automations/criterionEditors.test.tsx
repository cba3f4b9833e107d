import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { EditConditionScreen } from './EditConditionScreen';
import { EditTriggerScreen } from './EditTriggerScreen';

vi.mock('#/communication/cloud/socket/socket');

const phone = vi.hoisted(() => ({ permission: 'granted', position: { latitude: 48.1, longitude: 11.5 } }));
vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  getLocationPermission: async () => phone.permission,
  getPosition: async () => phone.position,
}));

const screens = {
  Form: () => null,
  [ModalRoute.EDIT_TRIGGER]: EditTriggerScreen,
  [ModalRoute.EDIT_CONDITION]: EditConditionScreen,
};

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).last());
const tick = (name: string) => userEvent.click(page.getByRole('checkbox', { name }));
const timeZone = expect.any(String);

test('a sun condition has the phone’s position, and needs a day, sunrise or sunset, and before or after', async () => {
  phone.permission = 'granted';
  const handleSubmitCondition = vi.fn();
  navigate(ModalRoute.EDIT_CONDITION, { handleSubmitCondition });
  await press('Sun');
  await press('Friday');
  await tick('Sunset');
  await expect.element(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
  await tick('After');
  await tick('Before');
  await press('Save');
  expect(handleSubmitCondition).toHaveBeenCalledExactlyOnceWith({
    name: 'Condition 1',
    sun: { ...phone.position, timeZone, sunSet: { offset: '-', dayOfWeek: [5] } },
  });
});

const ownPosition = { latitude: 1, longitude: 2 };
const defaultPosition = { latitude: 53, longitude: 10 };
test.each([
  ['keeps its position', ownPosition, 'granted', [], ownPosition],
  ['keeps the default position without location permission', defaultPosition, 'denied', [], defaultPosition],
  ['gets the phone’s position instead of the default', defaultPosition, 'granted', [], phone.position],
  [
    'gets the phone’s position if the sun is selected again',
    ownPosition,
    'granted',
    ['Schedule', 'Sun'],
    phone.position,
  ],
])('a sun trigger that is renamed %s', async (_, place, permission, presses, end) => {
  phone.permission = permission;
  const handleSubmitTrigger = vi.fn();
  const sun = { ...place, timeZone: 'UTC', sunRise: { offset: '+5', dayOfWeek: [1] } };
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger: { name: 'Dawn', sun } });
  for (const name of presses) await press(name);
  await userEvent.fill(page.getByLabelText('Name'), 'Morning');
  await press('Save trigger');
  const renamed = { name: 'Morning', sun: { ...sun, ...end, timeZone } };
  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith(renamed);
});

test('a trigger keeps a colour whose preset arrives while the trigger is open', async () => {
  home.addDevice('lamp', {});
  const handleSubmitTrigger = vi.fn();
  const device = {
    entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
    service: { deviceType: 'light', state: { status: 'on' as const, color: { red: 1, green: 2, blue: 3 } } },
  };
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger: { name: 'Ink', device } });
  await expect.element(page.getByText('Lamp as Trigger')).toBeVisible();
  const ink = { id: 99, color: '#010203', label: { en: 'Ink', de: 'Tinte' } };
  home.store.dispatch(appActions.setConfig({ ...getConfig(home.store.getState()), customColors: [ink] }));
  await expect.element(page.getByText('Color')).toBeVisible();
  await press('Save trigger');
  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ device }));
});
