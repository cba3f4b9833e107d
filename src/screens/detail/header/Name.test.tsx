import { useSelector } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useLast } from '#/core/useLast';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { Name } from './Name';

vi.mock('#/communication/cloud/socket/socket');
const updateDevice = vi.hoisted(() => vi.fn(async () => undefined));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({ updateDevice }) }));

const field = page.getByRole('textbox');
const Header = () => <Name entity={useLast(useSelector(getDeviceById('a')))!} />;

let home: ReturnType<typeof openTestControls>;
const storedName = () => home.store.getState().devices.a?.name;

beforeEach(() => {
  updateDevice.mockClear();
  home = openTestControls();
  home.addDevice('a', {}, { name: 'Sofa', cloudDeviceId: 'cloud-a' });
  home.show(<Header />);
});

test('stores a name once, when the user presses Enter or leaves the field', async () => {
  await userEvent.fill(field, ' Desk ');
  await userEvent.keyboard('{Enter}');
  await userEvent.click(document.body);
  await expect.poll(storedName).toBe('Desk');
  await expect.element(field).toHaveValue('Desk');
  await userEvent.fill(field, 'Shelf');
  await userEvent.tab();
  await expect.poll(storedName).toBe('Shelf');
  await userEvent.click(field);
  await userEvent.tab();
  expect(updateDevice.mock.calls).toEqual([
    ['cloud-a', { name: 'Desk' }],
    ['cloud-a', { name: 'Shelf' }],
  ]);
});

test.each([
  ['', 'Please enter a name'],
  ['   ', 'Please enter a name'],
  [' x ', 'pretty sure its not a name'],
])('%j is not accepted as a name', async (text, problem) => {
  await userEvent.fill(field, text);
  expect(page.getByText(problem).query()).toBeNull();
  await userEvent.tab();
  await expect.element(page.getByText(problem)).toBeVisible();
  expect(storedName()).toBe('Sofa');
});

test('device reports do not replace what is being typed, but a new name does', async () => {
  await userEvent.fill(field, 'Des');
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'a', openSlotCount: 3 }));
  await expect.element(field).toHaveValue('Des');
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'a', name: 'Kitchen' }));
  await expect.element(field).toHaveValue('Kitchen');
});

test('a device that is removed while its name is being typed stays removed', async () => {
  await userEvent.fill(field, 'Desk');
  home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'a' }));
  await userEvent.tab();
  expect([storedName(), updateDevice.mock.calls]).toEqual([undefined, []]);
});

test('a long name is fully visible', async () => {
  const name = 'Ceiling lamp above the big dining table in the living room beside the kitchen';
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'a', name }));
  await expect.element(field).toHaveValue(name);
  const { scrollWidth, scrollHeight, clientWidth, clientHeight } = field.element();
  expect([scrollWidth, scrollHeight]).toEqual([clientWidth, clientHeight]);
});
