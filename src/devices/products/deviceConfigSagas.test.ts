import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { HttpAnswer, HttpRequest } from '#/platform/http';
import { type DevicesState, deviceActions, devicesSlice } from '../devicesSlice';
import { createDeferred } from '../testing/createDeferred';
import { configUpdatesSagas } from './deviceConfigSagas';
import {
  configUpdateSignal,
  deviceConfigActions,
  deviceConfigSlice,
  getDeviceTypeByProductId,
} from './deviceConfigSlice';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

const sendHttp = vi.hoisted(() => vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>());
vi.mock('#/platform/http', () => ({ sendHttp }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://api.home',
}));

/** A product for which the app has a built-in configuration, and one that it has never heard of. */
const LAMP = '@tovra.lighting.cw-ww.e27';
const FUTURE = '@tovra.lighting.future';

let store: ReturnType<typeof openStore>;
const configs = () => store.getState().deviceConfig;

beforeEach(() => {
  sendHttp.mockReset().mockImplementation(answerWithConfig);
  store = openStore();
});
afterEach(() => {
  vi.useRealTimers();
});

describe('when the list of devices arrives', () => {
  it('sends one request for each product, and none for a device without one', async () => {
    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE, LAMP, undefined)));
    await requestsToFinish();

    const urls = sendHttp.mock.calls.map(([{ url }]) => url);
    expect(urls).toEqual([
      `https://api.home/config/product/${LAMP}`,
      `https://api.home/config/product/${FUTURE}`,
    ]);
    expect(configs()).toEqual({ [LAMP]: cloudConfig(LAMP), [FUTURE]: cloudConfig(FUTURE) });
  });

  it('sends the requests again only after a minute', async () => {
    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();
    sendHttp.mockClear();

    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();
    expect(sendHttp).not.toHaveBeenCalled();

    vi.setSystemTime(Date.now() + 60_000);
    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();
    expect(sendHttp).toHaveBeenCalledTimes(2);
  });

  it('changes nothing if the cloud has nothing new', async () => {
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
    const configsBefore = configs();
    const notModified = httpAnswer(304);
    sendHttp.mockResolvedValue(notModified);

    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();

    expect(sendHttp).toHaveBeenCalledTimes(2);
    expect(configs()).toBe(configsBefore);
  });
});

describe('when another phone changes the list of devices', () => {
  beforeEach(() => {
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
  });

  it('sends no request if all products are known', async () => {
    store.dispatch(deviceActions.setDevicesFromSocket(devicesWith(LAMP)));
    await requestsToFinish();

    expect(sendHttp).not.toHaveBeenCalled();
  });

  it('fetches the configuration of a new product', async () => {
    store.dispatch(deviceActions.setDevicesFromSocket(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();

    expect(configs()[FUTURE]).toEqual(cloudConfig(FUTURE));
  });
});

describe('while the cloud is out of reach', () => {
  beforeEach(async () => {
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
    sendHttp.mockRejectedValue(new Error('No route to host'));
    store.dispatch(deviceActions.setDevices(devicesWith(LAMP, FUTURE)));
    await requestsToFinish();
  });

  it('uses the built-in configurations', () => {
    expect(configs()).toEqual({
      [LAMP]: getLocalConfigByProductId(LAMP),
      [FUTURE]: { productId: FUTURE, error: true },
    });
    expect(getDeviceTypeByProductId(FUTURE)(store.getState())).toBeUndefined();
  });

  it('replaces them as soon as the cloud responds again', async () => {
    sendHttp.mockImplementation(answerWithConfig);
    store.dispatch(configUpdateSignal());
    await requestsToFinish();

    expect(getDeviceTypeByProductId(FUTURE)(store.getState())).toBe('light');
  });
});

it.each([
  ['new', FUTURE],
  ['known', LAMP],
])(
  'keeps the configuration of a %s product if a request fails after a later one has succeeded',
  async (_, id) => {
    const olderVersion = { ...cloudConfig(LAMP), configVersion: 1 };
    store.dispatch(deviceConfigActions.addDeviceConfig(olderVersion));
    const slowResponse = createDeferred<HttpAnswer>();
    sendHttp.mockReturnValueOnce(slowResponse.promise);
    store.dispatch(deviceActions.setDevices(devicesWith(id)));
    await requestsToFinish();

    store.dispatch(configUpdateSignal());
    await requestsToFinish();
    slowResponse.reject(new Error('Connection lost'));
    await requestsToFinish();

    expect(sendHttp).toHaveBeenCalledTimes(2);
    expect(configs()[id]).toEqual(cloudConfig(id));
  },
);

it.each([
  ['a relative path, which is never requested', { productId: '../../../auth/profile', requests: 0 }],
  ['the name of a built-in property', { productId: '__proto__', requests: 1 }],
])('survives a device whose product id is %s', async (_, { productId, requests }) => {
  sendHttp.mockResolvedValue(httpAnswer(200, { message: 'no configuration' }));

  store.dispatch(deviceActions.setDevices(devicesWith(productId)));
  await requestsToFinish();

  expect(sendHttp).toHaveBeenCalledTimes(requests);
  expect(Object.entries(configs())).toEqual([[productId, { productId, error: true }]]);
  store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
  expect(getDeviceTypeByProductId(LAMP)(store.getState())).toBe('light');
});

function openStore() {
  const opened = createTestStore([deviceConfigSlice, devicesSlice]);
  opened.runSaga(configUpdatesSagas);
  return opened;
}

/** Returns one device for each product. */
function devicesWith(...productIds: (string | undefined)[]): DevicesState {
  const devices = productIds.map((productId, index) => ({ localDeviceId: `device ${index}`, productId }));
  return Object.fromEntries(devices.map((device) => [device.localDeviceId, device])) as DevicesState;
}

function cloudConfig(productId: string) {
  return { productId, configVersion: 99, deviceTypeId: 'light', deviceTraits: [], widgets: [] };
}

async function answerWithConfig({ url }: HttpRequest): Promise<HttpAnswer> {
  const productId = url.slice(url.indexOf('@'));
  return httpAnswer(200, cloudConfig(productId));
}

function httpAnswer(status: number, body?: unknown): HttpAnswer {
  return { status, headers: {}, body: new TextEncoder().encode(JSON.stringify(body)) };
}

/** Waits for all requests, which are answered immediately here. */
function requestsToFinish() {
  return new Promise((resolve) => setTimeout(resolve));
}
