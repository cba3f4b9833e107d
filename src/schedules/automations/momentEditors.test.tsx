import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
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

beforeEach(async () => {
  openTestControls().show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).last());
const tick = (name: string) => userEvent.click(page.getByRole('checkbox', { name }));
const timeZone = expect.any(String);

test('a sun condition is where the phone is, and needs a day, an event and its side', async () => {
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

test('a sun trigger that is renamed on a phone without a position keeps its own', async () => {
  phone.permission = 'denied';
  const handleSubmitTrigger = vi.fn();
  const sun = { latitude: 1, longitude: 2, timeZone: 'UTC', sunRise: { offset: '+5', dayOfWeek: [1] } };
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger: { name: 'Dawn', sun } });
  await userEvent.fill(page.getByLabelText('Name'), 'Morning');
  await press('Save trigger');
  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith({ name: 'Morning', sun: { ...sun, timeZone } });
});
