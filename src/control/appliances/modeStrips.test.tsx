import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { AirPuvraGroupModeSelection } from './AirPuvraGroupModeSelection';
import { AirPuvraModeSelection } from './AirPuvraModeSelection';

vi.mock('#/communication/cloud/socket/socket');

const productId = ProductIds.AIR_PUVRA;
const mode = (name: string) => page.getByRole('button', { name: `${name} mode` });
const getMarked = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((button) => button.getAttribute('aria-label'));

test.each<[DeviceState, marked: string[], press: string, message: DeviceState | null]>([
  [{ status: 'on', run_mode: 0, p_level: 3 }, ['Storm mode'], 'Breeze', { run_mode: 0, p_level: 1 }],
  [{ status: 'on', run_mode: 1, p_level: 2 }, ['Smart mode'], 'Smart', { run_mode: 1 }],
  [{ status: 'on', p_level: 2 }, ['Gust mode'], 'Pet', { pet_tm: 20, run_mode: 3 }],
  [{ status: 'on', run_mode: 2, pet_tm: 45 }, ['Sleep mode'], 'Pet', { pet_tm: 45, run_mode: 3 }],
  [{ status: 'off', run_mode: 1 }, [], 'Sleep', { status: 'on', run_mode: 2 }],
  [{ status: 'off' }, [], 'Gust', { status: 'on', run_mode: 0, p_level: 2 }],
  [{ run_mode: 1 }, [], 'Sleep', null],
])('a purifier with %j highlights %j, and pressing %s sends %j', async (state, marked, press, message) => {
  const { addDevice, show, takeSent } = openTestControls();
  addDevice('purifier', state, { productId });
  show(<AirPuvraModeSelection localDeviceId="purifier" />);
  await expect.element(mode('Pet')).toBeVisible();
  expect(getMarked()).toEqual(marked);
  await mode(press).click({ force: true });
  expect(takeSent().map(([, sent]) => sent)).toEqual(message ? [{ type: 'request', ...message }] : []);
});

test('a purifier out of reach highlights no mode, and its buttons are disabled', async () => {
  const { addDevice, connect, show } = openTestControls();
  addDevice('purifier', { status: 'on', run_mode: 2 }, { productId });
  show(<AirPuvraModeSelection localDeviceId="purifier" />);
  await expect.poll(getMarked).toEqual(['Sleep mode']);
  await expect.element(mode('Pet')).toBeEnabled();
  connect('purifier', { status: 'unreachable' });
  await expect.poll(getMarked).toEqual([]);
  await expect.element(mode('Pet')).toBeDisabled();
});

const smart = { status: 'on', run_mode: 1, p_level: 2 };

test.each<[string, DeviceState, marked: string[], recipients: string[]]>([
  ['agree', smart, ['Smart mode'], ['a', 'b']],
  ['are on and off', { ...smart, status: 'off' }, [], []],
  ['share a fan level, but only one of them uses it', { ...smart, run_mode: 0 }, [], ['a', 'b']],
])('highlights only a mode that all share, for purifiers that %s', async (_, other, marked, recipients) => {
  const { addDevice, addGroup, show, takeSent } = openTestControls();
  addDevice('a', smart, { productId });
  addDevice('b', other, { productId });
  addGroup('g', ['a', 'b']);
  show(<AirPuvraGroupModeSelection group={{ id: 'g' }} />);
  await expect.element(mode('Pet')).toBeVisible();
  expect(getMarked()).toEqual(marked);
  await mode('Gust').click({ force: true });
  const message = { type: 'request', run_mode: 0, p_level: 2 };
  expect(takeSent().map(([to, sent]) => [to, sent])).toEqual(recipients.map((id) => [id, message]));
});
