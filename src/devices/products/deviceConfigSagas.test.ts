/*
 * Runs the real sagas and reducers in a test store against a fake cloud, and checks what was
 * requested and what was stored. A test puts a list of devices into the store or sends the update
 * signal, waits until nothing is running any more, and then compares `fakeCloud.requests` and the
 * `deviceConfig` state. `store` and `fakeCloud` are shared by all tests, so both are set up again
 * before each one.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { type FakeResponse, fakeCloud } from '#/core/requests/testing/fakeCloud';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { type DevicesState, deviceActions, devicesSlice } from '../devicesSlice';
import { configUpdatesSagas } from './deviceConfigSagas';
import {
  configUpdateSignal,
  deviceConfigActions,
  deviceConfigSlice,
  getDeviceTypeByProductId,
} from './deviceConfigSlice';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * The cloud has a configuration for each product, which says what the product can do. The app fetches those of the
 * user's products.
 */

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
// Keeps the module's other exports and replaces only the address, so that the tests can compare
// complete URLs.
vi.mock('#/core/environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://api.home',
}));

/** The app has a built-in configuration for this product. */
const LAMP = '@tovra.lighting.cw-ww.e27';
/** The app has never heard of this product. */
const NEW_PRODUCT = '@tovra.lighting.future';

/** The configurations that the app has stored, by product. */
const configs = () => store.getState().deviceConfig;

/** The cloud's usual response. The address ends with the product id. */
async function respondWithConfig({ url }: { url: string }): Promise<FakeResponse> {
  // The id isn't decoded, so this suits only ids that look the same in an address, such as those
  // of `LAMP` and `NEW_PRODUCT`.
  const productId = url.slice(url.lastIndexOf('/') + 1);
  return { body: cloudConfig(productId) };
}

const createStore = () => createTestStore([deviceConfigSlice, devicesSlice]);
let store: ReturnType<typeof createStore>;

beforeEach(() => {
  fakeCloud.reset();
  fakeCloud.respond.mockImplementation(respondWithConfig);
  store = createStore();
  // The list of devices is still empty here, so starting the sagas requests nothing.
  store.runSaga(configUpdatesSagas);
});

it('a configuration that is missing at the start of the app is requested at once', async () => {
  // The sagas of the store from `beforeEach` go on running, but that store has no devices and so
  // adds no requests.
  store = createStore(); // in which nothing is running yet
  store.dispatch(deviceActions.setDevices(devicesOf([LAMP])));

  store.runSaga(configUpdatesSagas);
  await untilIdle();

  expect(configs()).toEqual({ [LAMP]: cloudConfig(LAMP) });
});

describe('when the app reads the user’s devices from the cloud', () => {
  it('it requests the configuration of each product once', async () => {
    await receiveDevices([LAMP, NEW_PRODUCT, LAMP]);

    // Three devices with two products lead to two requests, in the order in which the products
    // first appear.
    expect(fakeCloud.requests).toMatchObject([
      { url: `https://api.home/config/product/${LAMP}` },
      { url: `https://api.home/config/product/${NEW_PRODUCT}` },
    ]);
    expect(configs()).toEqual({ [LAMP]: cloudConfig(LAMP), [NEW_PRODUCT]: cloudConfig(NEW_PRODUCT) });
  });

  it('it requests and stores nothing for a device without a product', async () => {
    await receiveDevices([undefined]);

    expect(fakeCloud.requests).toEqual([]);
    expect(configs()).toEqual({});
  });

  it('it requests a configuration again only after a minute', async () => {
    onTestFinished(() => void vi.useRealTimers());
    // Without fake timers, this changes only the date. Real timers go on, so `untilIdle` still
    // works.
    vi.setSystemTime('2026-03-01T12:00:00Z');
    await receiveDevices([LAMP]);
    await receiveDevices([LAMP]);
    expect(fakeCloud.requests).toHaveLength(1);

    // Exactly 60 seconds later, so a configuration that is one minute old already counts as
    // outdated.
    vi.setSystemTime('2026-03-01T12:01:00Z');
    await receiveDevices([LAMP]);
    expect(fakeCloud.requests).toHaveLength(2);
  });

  it('it changes nothing if the cloud responds with "not modified"', async () => {
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
    const configsBefore = configs();
    // Applies to both products, although the app has no configuration of `NEW_PRODUCT` that could
    // be unchanged.
    fakeCloud.respond.mockResolvedValue({ status: 304 });

    await receiveDevices([LAMP, NEW_PRODUCT]);

    expect(fakeCloud.requests).toHaveLength(2);
    // `toBe` compares the objects themselves: the state mustn't even be copied, and `NEW_PRODUCT`
    // mustn't get an error.
    expect(configs()).toBe(configsBefore);
  });
});

describe('when another phone changes the list of devices', () => {
  beforeEach(() => {
    // Runs after the outer `beforeEach`, so it fills the new store.
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
  });

  it('the app requests nothing if it knows all products', async () => {
    await receiveDevicesFromOtherPhone([LAMP]);

    expect(fakeCloud.requests).toEqual([]);
  });

  it('the app fetches the configuration of a new product', async () => {
    await receiveDevicesFromOtherPhone([LAMP, NEW_PRODUCT]);

    expect(configs()[NEW_PRODUCT]).toEqual(cloudConfig(NEW_PRODUCT));
  });

  async function receiveDevicesFromOtherPhone(productIds: string[]) {
    store.dispatch(deviceActions.setDevicesFromSocket(devicesOf(productIds)));
    await untilIdle();
  }
});

describe('if the cloud can’t be reached', () => {
  beforeEach(async () => {
    // `LAMP` already has the cloud's configuration when its request fails, and the tests expect
    // the built-in one in its place.
    store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));
    fakeCloud.respond.mockRejectedValue(new Error('No route to host'));
    await receiveDevices([LAMP, NEW_PRODUCT]);
  });

  it('a known product gets its built-in configuration', () => {
    expect(configs()[LAMP]).toEqual(getLocalConfigByProductId(LAMP));
  });

  it('a new product gets an error in place of a configuration', () => {
    expect(configs()[NEW_PRODUCT]).toEqual({ productId: NEW_PRODUCT, error: true });
    // The stored error has no device type, and the selector has to cope with that.
    expect(deviceTypeOf(NEW_PRODUCT)).toBeUndefined();
  });

  it('the next update replaces the error', async () => {
    fakeCloud.respond.mockImplementation(respondWithConfig);
    await updateConfigs();

    expect(deviceTypeOf(NEW_PRODUCT)).toBe('light');
  });
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  // The unknown entry comes first here and last in `widgets`, so the tests notice if reading stops
  // at it.
  const deviceTraits = [{ trait: 'of a newer app' }, power];
  const widgets = [tile, { widget: 'of a newer app' }];
  fakeCloud.respond.mockResolvedValue({ body: { ...cloudConfig(LAMP), deviceTraits, widgets } });

  await receiveDevices([LAMP]);

  expect(configs()[LAMP]).toEqual({ ...cloudConfig(LAMP), deviceTraits: [power], widgets: [tile] });
});

it.each([
  ['new', NEW_PRODUCT],
  ['known', LAMP],
])('a late failure keeps the newer configuration of a %s product', async (_, productId) => {
  // The app only has a configuration of the known product, and it is an old one.
  store.dispatch(deviceConfigActions.addDeviceConfig({ ...cloudConfig(LAMP), configVersion: 1 }));
  const slowResponse = createDeferred<FakeResponse>();
  // Only the first request gets the slow response. The next one is answered by `respondWithConfig`
  // again.
  fakeCloud.respond.mockReturnValueOnce(slowResponse.promise);
  await receiveDevices([productId]);

  // The second request starts and finishes while the first is still open, so version 99 is stored
  // before the first one fails.
  await updateConfigs();
  slowResponse.reject(new Error('Connection lost'));
  await untilIdle();

  // Makes sure that the update really sent its own request and didn't just wait for the open one.
  expect(fakeCloud.requests).toHaveLength(2);
  expect(configs()[productId]).toEqual(cloudConfig(productId));
});

describe('a device whose product id is made up', () => {
  const PATH_TO_OTHER_ADDRESS = '../../../auth/profile';
  // Assigning to this key on a plain object changes its prototype instead of adding an entry.
  const NAME_THAT_EVERY_OBJECT_HAS = '__proto__';

  // `void` matters because Vitest calls a function that `beforeEach` returns as a cleanup, and a
  // mock is a function.
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ body: { message: 'no configuration' } }));

  it('can’t lead a request to another address', async () => {
    await receiveDevices([PATH_TO_OTHER_ADDRESS, NEW_PRODUCT]);

    // The array has to match in length too, so the made-up id leads to no request at all.
    expect(fakeCloud.requests).toMatchObject([{ url: `https://api.home/config/product/${NEW_PRODUCT}` }]);
  });

  it.each([PATH_TO_OTHER_ADDRESS, NAME_THAT_EVERY_OBJECT_HAS])(
    'gets an error in place of a configuration, and doesn’t affect other products: %s',
    async (productId) => {
      await receiveDevices([productId]);
      store.dispatch(deviceConfigActions.addDeviceConfig(cloudConfig(LAMP)));

      // A computed key creates a normal entry even for `__proto__`, which the key written out
      // directly wouldn't do.
      expect(configs()).toEqual({ [productId]: { productId, error: true }, [LAMP]: cloudConfig(LAMP) });
      expect(deviceTypeOf(LAMP)).toBe('light');
    },
  );
});

/** Stores a list with one device for each product, as it comes from the cloud, and waits for all requests. */
async function receiveDevices(productIds: (string | undefined)[]) {
  store.dispatch(deviceActions.setDevices(devicesOf(productIds)));
  await untilIdle();
}

/** Fetches the configurations of all products again, however recent they are. */
async function updateConfigs() {
  store.dispatch(configUpdateSignal());
  await untilIdle();
}

function devicesOf(productIds: (string | undefined)[]): DevicesState {
  // The index makes the local ids unique, so that two devices with the same product stay separate
  // entries.
  const devices = productIds.map((productId, index) => ({ localDeviceId: `device ${index}`, productId }));
  return Object.fromEntries(devices.map((device) => [device.localDeviceId, device])) as DevicesState;
}

function deviceTypeOf(productId: string) {
  return getDeviceTypeByProductId(productId)(store.getState());
}

function cloudConfig(productId: string) {
  // The version differs from the 1 of the old configuration above, so a test can tell which of
  // them is stored.
  return { productId, configVersion: 99, deviceTypeId: 'light', deviceTraits: [], widgets: [] };
}
