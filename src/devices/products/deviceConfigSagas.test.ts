import { beforeEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { HttpAnswer, HttpRequest } from '#/platform/http';

const sendHttp = vi.hoisted(() => vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>());
vi.mock('#/platform/http', () => ({ sendHttp }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://api.home',
}));

import { type DevicesState, deviceActions, devicesSlice } from '../devicesSlice';
import { configUpdatesSagas } from './deviceConfigSagas';
import {
  configUpdateSignal,
  deviceConfigActions,
  deviceConfigSlice,
  getDeviceTypeByProductId,
} from './deviceConfigSlice';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

const LAMP = '@tovra.lighting.cw-ww.e27';
const FUTURE = '@tovra.lighting.future';

const devicesOf = (...productIds: (string | undefined)[]) =>
  Object.fromEntries(
    productIds.map((productId, index) => [`d${index}`, { localDeviceId: `d${index}`, productId }]),
  ) as DevicesState;

const configOf = (productId: string, configVersion = 99) => ({
  productId,
  configVersion,
  deviceTypeId: 'light',
  deviceTraits: [],
  widgets: [],
});

const answer = (status: number, body?: unknown): HttpAnswer => ({
  status,
  headers: {},
  body: new TextEncoder().encode(JSON.stringify(body)),
});
const cloud = async ({ url }: HttpRequest) => answer(200, configOf(url.slice(url.indexOf('@'))));
const unreachable = async (): Promise<HttpAnswer> => {
  throw new Error('No route to host');
};

function startStore() {
  const store = createTestStore([deviceConfigSlice, devicesSlice]);
  store.runSaga(configUpdatesSagas);
  return { ...store, configs: () => store.getState().deviceConfig };
}

/** Waits until all requests of a run are finished. They are answered immediately here. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => {
  sendHttp.mockReset().mockImplementation(cloud);
});

it('sends one request per product, and none without a product id', async () => {
  const store = startStore();
  store.dispatch(deviceActions.setDevices(devicesOf(LAMP, FUTURE, LAMP, undefined, LAMP)));
  await settle();
  expect(sendHttp.mock.calls.map(([{ url }]) => url)).toEqual([
    `https://api.home/config/product/${LAMP}`,
    `https://api.home/config/product/${FUTURE}`,
  ]);
  expect(store.configs()).toEqual({ [LAMP]: configOf(LAMP), [FUTURE]: configOf(FUTURE) });

  // Within a minute, the same list causes no requests. After that, all products are requested again.
  store.dispatch(deviceActions.setDevices(devicesOf(LAMP, FUTURE)));
  await settle();
  expect(sendHttp).toHaveBeenCalledTimes(2);
  vi.setSystemTime(Date.now() + 60_000);
  store.dispatch(deviceActions.setDevices(devicesOf(LAMP, FUTURE)));
  await settle();
  expect(sendHttp).toHaveBeenCalledTimes(4);
  vi.useRealTimers();
});

it('changes nothing when the cloud has nothing new', async () => {
  const store = startStore();
  store.dispatch(deviceConfigActions.addDeviceConfig(configOf(LAMP, 1)));
  const before = store.configs();
  sendHttp.mockResolvedValue(answer(304));
  store.dispatch(deviceActions.setDevices(devicesOf(LAMP, FUTURE)));
  await settle();
  expect(sendHttp).toHaveBeenCalledTimes(2);
  expect(store.configs()).toBe(before);
});

it('uses the built-in copies until the cloud responds again', async () => {
  const store = startStore();
  store.dispatch(deviceConfigActions.addDeviceConfig(configOf(LAMP)));
  sendHttp.mockImplementation(unreachable);
  store.dispatch(deviceActions.setDevices(devicesOf(LAMP, FUTURE)));
  await settle();
  expect(store.configs()).toEqual({
    [LAMP]: getLocalConfigByProductId(LAMP),
    [FUTURE]: { productId: FUTURE, error: true },
  });
  expect(getDeviceTypeByProductId(FUTURE)(store.getState())).toBeUndefined();

  sendHttp.mockImplementation(cloud);
  store.dispatch(configUpdateSignal());
  await settle();
  expect(getDeviceTypeByProductId(FUTURE)(store.getState())).toBe('light');
});

it.each([
  ['new', FUTURE],
  ['known', LAMP],
])('keeps what another run has fetched for a %s product if a request fails', async (_case, id) => {
  const store = startStore();
  store.dispatch(deviceConfigActions.addDeviceConfig(configOf(LAMP, 1)));
  let fail = (_error: Error) => {};
  sendHttp.mockImplementationOnce(
    () =>
      new Promise((_, reject) => {
        fail = reject;
      }),
  );
  store.dispatch(deviceActions.setDevices(devicesOf(id)));
  await settle();
  store.dispatch(configUpdateSignal());
  await settle();
  fail(new Error('Connection lost'));
  await settle();
  expect(sendHttp).toHaveBeenCalledTimes(2);
  expect(store.configs()[id]).toEqual(configOf(id));
});

it('fetches again only if another phone has added a new product', async () => {
  const store = startStore();
  store.dispatch(deviceConfigActions.addDeviceConfig(configOf(LAMP)));
  store.dispatch(deviceActions.setDevicesFromSocket(devicesOf(LAMP)));
  await settle();
  expect(sendHttp).not.toHaveBeenCalled();
  store.dispatch(deviceActions.setDevicesFromSocket(devicesOf(LAMP, FUTURE)));
  await settle();
  expect(store.configs()).toHaveProperty([FUTURE, 'deviceTypeId'], 'light');
});

it.each([
  ['a relative path', '../../../auth/profile', 0],
  ['a built-in property', '__proto__', 1],
])('survives a device whose product id is %s', async (_case, productId, requests) => {
  const store = startStore();
  sendHttp.mockResolvedValue(answer(200, { message: 'no configuration' }));
  store.dispatch(deviceActions.setDevices(devicesOf(productId)));
  await settle();
  expect(sendHttp).toHaveBeenCalledTimes(requests);
  expect(Object.entries(store.configs())).toEqual([[productId, { productId, error: true }]]);
  store.dispatch(deviceConfigActions.addDeviceConfig(configOf(LAMP)));
  expect(getDeviceTypeByProductId(LAMP)(store.getState())).toBe('light');
});
