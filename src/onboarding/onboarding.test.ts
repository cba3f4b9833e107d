import { pbkdf2Sync } from 'node:crypto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clientSlice } from '#/communication/clientSlice';
import { ConnectionStatus, type Connections, ConnectionType } from '#/communication/connections/connection';
import { envelope } from '#/communication/framing/packet';
import { attachPretendPhone } from '#/communication/managers/testing/pretendPhone';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { accountSlice } from '#/core/account/accountSlice';
import { appActions, appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { devicesSlice } from '#/devices/devicesSlice';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { PhoneCalls, PhoneEvents } from '../../phone/calls';
import type { OnboardingEvents } from './onboardingEvents';
import type { OnboardingSteps } from './onboardingSteps';
import { type OnboardingRun, startOnboarding } from './startOnboarding';

vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

const ident = {
  unit_id: 'abcdef123456',
  product_id: '@tovra.lighting.cw-ww.e27',
  fw_version: 'V1.1.1.700',
  fw_build: '1',
  hw_version: '1',
  manufacturer_id: 'maker',
};
const scanResults = (device: object) =>
  envelope(JSON.stringify({ type: 'scan_wifi_results', ident: device }));

/** The phone's actions, and the messages to the device. */
const phoneLog: string[] = [];
let phone: PhoneCalls;
let phoneEvents: PhoneEvents;
/** The new device's answer to the app's request. */
let answer: Uint8Array | undefined;
let run: OnboardingRun;
let store: ReturnType<typeof openStore>;

/** The types of all dispatched actions. */
const dispatched: string[] = [];
const openStore = () =>
  createTestStore(
    [accountSlice, appSlice, clientSlice, connectionsSlice, devicesSlice, wifiSlice],
    ({ type }) => dispatched.push(type),
  );

const note = (what: string) => async () => void phoneLog.push(what);
const fail = (reason: string) => async (): Promise<never> => {
  throw new Error(reason);
};
const neverAnswer = () => new Promise<never>(() => {});

/** A phone in the home network. Bluetooth is off, and one new lamp has opened its Wi-Fi. */
const createPhone = () =>
  ({
    storageGet: async () => new TextEncoder().encode('granted'),
    wifiName: async () => 'Home',
    wifiScan: async () => [{ SSID: 'TOVRA-123456', level: -60 }],
    wifiJoin: async (ssid, password) => void phoneLog.push(`join ${ssid} ${password}`),
    wifiBind: async (isBound) => void phoneLog.push(isBound ? 'bind' : 'release'),
    bluetoothPrepare: async () => {},
    bluetoothScan: fail('Bluetooth is off'),
    bluetoothConnect: async (uuid) => void phoneLog.push(`connect ${uuid}`),
    bluetoothSetProof: async () => {},
    bluetoothProof: async () => '',
    bluetoothSend: async (endpoint, text) => {
      phoneLog.push(`${endpoint} ${text}`);
      return JSON.stringify({ ident });
    },
    bluetoothNetworks: async () => [],
    bluetoothProvision: async (ssid, password) => void phoneLog.push(`provision ${ssid} ${password}`),
    bluetoothDisconnect: note('leave Bluetooth'),
    tcpConnect: async (_id, { host, port }) => {
      phoneLog.push(`connect ${host}:${port}`);
      return { local: { address: '', port: 0 }, remote: { address: '', port: 0 } };
    },
    tcpWrite: async (id, packet) => {
      const message = new TextDecoder().decode(packet.subarray(4));
      phoneLog.push(message);
      if (message === '{"type":"scan_wifi"}' && answer) phoneEvents.tcpData(id, answer);
    },
    tcpDestroy: note('disconnect'),
  }) as Partial<PhoneCalls> as PhoneCalls;

const turnBluetoothOn = () => {
  phone.bluetoothScan = async () => [{ name: 'TOVRA-123456', serviceUuid: 'lamp' }];
};

function silenceAt(silent: string) {
  const { bluetoothSend } = phone;
  phone.bluetoothSend = (endpoint, text) =>
    endpoint === silent ? neverAnswer() : bluetoothSend(endpoint, text);
}

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers();
  phoneLog.length = dispatched.length = 0;
  answer = scanResults(ident);
  store = openStore();
  store.dispatch(appActions.setSkipOnboardingNotice(true));
  phone = createPhone();
  phoneEvents = attachPretendPhone(new Proxy(phone, { get: (_, call: keyof PhoneCalls) => phone[call] }));
});
afterEach(() => {
  run.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const send = (event: OnboardingEvents) => run.actor.send(event);
const getContext = () => run.actor.getSnapshot().context;

/**
 * Starts a setup. The user accepts the device that is found, and enters the home network. If the same device is set up
 * again, the test has to enter the network itself.
 */
function start() {
  run = startOnboarding({
    addNewRestClient: async () => {},
    runRestConnectionDiscoveryInterval: () => void phoneLog.push('search'),
    enableCloudConnectionOnDevice: () => {},
    showToast: () => {},
  });
  let shown = '';
  run.actor.subscribe(({ value }) => {
    if (value === shown) return;
    shown = value;
    if (value === 'DISPLAY_DEVICE_INFO') send({ type: 'NEXT' });
    if (value !== 'WIFI_PROMPT' || getContext().retriedDeviceId) return;
    send({ type: 'ENTER_SSID', data: 'Gäste' });
    send({ type: 'ENTER_PASSWORD', data: 'geheim' });
    send({ type: 'SUBMIT' });
  });
}

/** Lets time pass until the check succeeds. */
const eventually = (check: () => void) =>
  vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(500);
    check();
  });
const step = () => run.actor.getSnapshot().value;
const reach = (expected: OnboardingSteps) => eventually(() => expect(step()).toBe(expected));

it('sends the nearest device new keys and the home network', async () => {
  let drawn = 0;
  vi.spyOn(crypto, 'getRandomValues').mockImplementation((bytes) => {
    (bytes as Uint8Array).fill(++drawn);
    return bytes;
  });
  phone.wifiScan = async () => [
    { SSID: 'TOVRA-far', level: -75 },
    { SSID: 'Home', level: -20 },
    { SSID: 'TOVRA-near', level: -60 },
    { SSID: 'tovra-other', level: -10 },
  ];
  start();
  await reach('START_NETWORK_LISTENERS');
  expect(phoneLog).toEqual([
    'join TOVRA-near <ACCESS_POINT_PWD>',
    'bind',
    'connect 10.42.42.10:2223',
    '{"type":"scan_wifi"}',
    JSON.stringify({
      type: 'configure',
      backend_url: '<MQTT_HOST_PRODUCTION>',
      backend_port: 8883,
      access_token: '03'.repeat(10),
      aes_key: pbkdf2Sync('01'.repeat(16), '02'.repeat(16), 5000, 16, 'sha256').toString('hex'),
      ssid: '47c3a4737465',
      password: '67656865696d',
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    }),
    'release',
  ]);
});

it('sends a device over Bluetooth its keys first, and then the network', async () => {
  turnBluetoothOn();
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  const { aesKey, accessToken } = getContext();
  expect(phoneLog).toEqual([
    'connect lamp',
    'pmr-id identify',
    `pmr-data ${JSON.stringify({
      backend_host: '<MQTT_HOST_PRODUCTION>',
      backend_port: 8883,
      access_token: accessToken,
      aes_key: aesKey,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    })}`,
    'provision Gäste geheim',
  ]);
});

it.each([
  ['in its own Wi-Fi', () => {}],
  ['over Bluetooth', turnBluetoothOn],
])('stores the keys before a device gets them %s', async (_, prepare) => {
  prepare();
  start();
  const remembered: unknown[] = [];
  vi.spyOn(phoneLog, 'push').mockImplementation((what) => {
    if (what.includes('aes_key')) remembered.push(store.getState().devices[ident.unit_id]?.aesKey);
    return 0;
  });
  await reach('START_NETWORK_LISTENERS');
  expect(remembered).toEqual([getContext().aesKey]);
});

it('ignores announcements of a Bluetooth device as soon as it is stored', async () => {
  turnBluetoothOn();
  start();
  const believed: boolean[] = [];
  store.subscribe(() => {
    if (!store.getState().devices[ident.unit_id]) return;
    const isKnown = onboardingProvisioner.isOnboardingDeviceDetectedByScanner(ident.unit_id);
    believed.push(!isKnown || onboardingProvisioner.isOnboardingProvisioningCompleted());
  });
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  expect(new Set(believed)).toEqual(new Set([false]));
});

// biome-ignore format: one fault a row
it.each<[what: string, errorCode: string, message: string, cause: () => unknown]>([
  ['no device', 'OE-APC', 'no devices found', () => { phone.wifiScan = async () => []; }],
  ['a phone that may not join', 'OE-LOS', 'locationServicesOff', () => { phone.wifiJoin = fail('locationServicesOff'); }],
  ['a phone that stays in the home network', 'OE-FWI', 'no', () => { phone.wifiBind = fail('no'); }],
  ['a device that refuses connections', 'OE-CTC', 'no', () => { phone.tcpConnect = fail('no'); }],
  ['a device that doesn’t answer', 'OE-GDI', 'OE-DTO', () => { answer = undefined; }],
  ['an unknown type of message', 'OE-GDI', 'OE-WMT', () => { answer = envelope('{}', 2); }],
  ['an incomplete answer', 'OE-GDI', 'fw_build', () => { answer = scanResults({ ...ident, fw_build: undefined }); }],
  ['a device without a proof of possession', 'OE-BLE_ERR', 'no', () => { turnBluetoothOn(); phone.bluetoothProof = fail('no'); }],
  ['a device that doesn’t answer over Bluetooth', 'OE-GDI', 'OE-DTO', () => { turnBluetoothOn(); phone.bluetoothSend = neverAnswer; }],
  ['a device that lists no networks', 'OE-RSC', 'OE-DTO', () => { turnBluetoothOn(); phone.bluetoothNetworks = neverAnswer; }],
  ['a device that accepts no keys', 'OE-SDA', 'OE-DTO', () => { turnBluetoothOn(); silenceAt('pmr-data'); }],
  ['a device that can’t scan for networks', 'OE-RSC', 'no', () => { turnBluetoothOn(); phone.bluetoothNetworks = fail('no'); }],
])('shows a separate error code for %s', async (_, errorCode, message, cause) => {
  cause();
  start();
  await reach('ERROR');
  expect(getContext().error).toEqual({ errorCode, message: expect.stringContaining(message) });
  expect(store.getState().devices).toEqual({});
});

it('tries to join six times and to search three times, also after a retry', async () => {
  const search = vi.fn(async () => []);
  const join = vi.fn(fail('no'));
  Object.assign(phone, { bluetoothScan: search, wifiJoin: join });
  start();
  for (const round of [1, 2]) {
    await reach('ERROR');
    expect([search.mock.calls.length, join.mock.calls.length]).toEqual([3 * round, 6 * round]);
    send({ type: 'RETRY' });
  }
});

const breakBluetooth = () => {
  turnBluetoothOn();
  phone.bluetoothNetworks = fail('lost');
};
const setUpVirtualDevice = () => {
  store.dispatch(appActions.setSkipAP(true));
  store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
};

// biome-ignore format: one place a row
it.each<[where: string, wifiName: string, next: string[], prepare: () => void]>([
  ['in the device’s Wi-Fi', 'TOVRA-123456', ['bind', 'connect 10.42.42.10:2223'], () => {}],
  ['back in the home network', 'Home', ['leave Bluetooth', 'release', 'join'], () => {}],
  ['over Bluetooth LE', 'Home', ['leave Bluetooth', 'release', 'connect lamp'], breakBluetooth],
  ['with a virtual device', 'Home', ['bind', 'connect 127.0.20.9:2223'], setUpVirtualDevice],
])('continues with new keys after an error %s', async (_, wifiName, next, prepare) => {
  answer = scanResults({});
  prepare();
  start();
  if (getContext().skipAP) {
    await reach('VIRTUAL_DEVICE');
    send({ type: 'SUBMIT' });
  }
  await reach('ERROR');
  const { aesKey } = getContext();
  phoneLog.length = 0;
  phone.wifiName = async () => wifiName;
  send({ type: 'RETRY' });
  await eventually(() =>
    expect(phoneLog.slice(0, next.length)).toEqual(next.map((what) => expect.stringContaining(what))),
  );
  await eventually(() => expect(getContext().aesKey).not.toBe(aesKey));
});

it('returns the phone to its network, however early the user leaves', async () => {
  let joined = () => {};
  phone.wifiJoin = () =>
    new Promise((resolve) => {
      joined = () => {
        phoneLog.push('joined');
        resolve();
      };
    });
  start();
  await reach('CONNECT_AP');
  await vi.advanceTimersByTimeAsync(3000);
  run.end();
  await vi.advanceTimersByTimeAsync(1000);
  expect(phoneLog).toEqual(['leave Bluetooth']);
  joined();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(phoneLog).toEqual(['leave Bluetooth', 'joined', 'release']);
});

it('does not take a device’s Wi-Fi for the home network, and releases the phone again if it stays there', async () => {
  phone.wifiName = async () => 'TOVRA-123456';
  start();
  await reach('WIFI_RECONNECT_TIMEOUT');
  expect(phoneLog.filter((what) => what === 'release')).toHaveLength(1);
  phone.wifiName = async () => 'Home';
  send({ type: 'NEXT' });
  // A second tap changes nothing.
  send({ type: 'NEXT' });
  await reach('START_NETWORK_LISTENERS');
  expect(phoneLog.filter((what) => what === 'release')).toHaveLength(2);
});

const localDeviceId = ident.unit_id;
const connections = (type: ConnectionType): Connections => ({
  [localDeviceId]: { localDeviceId, type, status: ConnectionStatus.connected },
});

it('waits 45 seconds for the device, whatever else connects, and again after a retry', async () => {
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  for (let second = 0; second < 44; second++) {
    send({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.cloud) });
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(step()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(1000);
  expect([step(), getContext().error?.errorCode]).toEqual(['ERROR_DEVICE_CONNECTION', 'OE-WFD']);
  phone.wifiScan = async () => [{ SSID: 'TOVRA-other', level: -40 }];
  send({ type: 'RETRY_DEVICE_CONNECTION' });
  await vi.advanceTimersByTimeAsync(40_000);
  send({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect(step()).toBe('FINISHED');
  expect(store.getState().devices[localDeviceId]).toMatchObject({ onboardingComplete: true, ssid: 'Gäste' });
});

it.each([
  ['only after a retry if it has reported that it couldn’t join', 6, []],
  ['as soon as its time is up if it may just be slow', 3, ['search']],
])('searches for a device %s', async (_, provisioningState, searches) => {
  turnBluetoothOn();
  phone.bluetoothSend = async () => JSON.stringify({ ident: { ...ident, hw_version: '3' } });
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  phoneEvents.provisioning(provisioningState);
  await reach('ERROR_DEVICE_CONNECTION');
  expect(phoneLog.filter((each) => each === 'search')).toEqual(searches);
  phone.bluetoothScan = async () => [];
  phone.wifiScan = async () => [];
  send({ type: 'RETRY_DEVICE_CONNECTION' });
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  expect(phoneLog).toContain('search');
});

it('forgets a device if the user leaves after a wrong password', async () => {
  start();
  await reach('ERROR_DEVICE_CONNECTION');
  send({ type: 'RETRY_DEVICE_CONNECTION' });
  await reach('WIFI_PROMPT');
  expect(store.getState().devices).toHaveProperty(localDeviceId);
  run.end();
  expect(store.getState().devices).toEqual({});
});

/** Simulates a phone that sleeps: the clock goes on, but timers stand still. */
const sleepPhone = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds);

it('gives the device its full time after the phone has slept', async () => {
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(40_000);
  sleepPhone(600_000);
  await vi.advanceTimersByTimeAsync(44_000);
  expect(step()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(3_000);
  expect(step()).toBe('ERROR_DEVICE_CONNECTION');
  // A device that connects late is still accepted.
  send({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect(step()).toBe('FINISHED');
});

it('still accepts an answer over Bluetooth after the phone has slept', async () => {
  turnBluetoothOn();
  let answer = (_text: string) => {};
  phone.bluetoothSend = () => new Promise((resolve) => (answer = resolve));
  start();
  await reach('GET_DEVICE_IDENT');
  await vi.advanceTimersByTimeAsync(10_000);
  sleepPhone(600_000);
  await vi.advanceTimersByTimeAsync(25_000);
  answer(JSON.stringify({ ident }));
  await reach('SEND_CUSTOM_DATA');
});

it('gives the phone time to rejoin the home network after it has slept', async () => {
  phone.wifiName = async () => 'TOVRA-123456';
  start();
  await reach('CHECK_NETWORK_STATE');
  await vi.advanceTimersByTimeAsync(20_000);
  sleepPhone(600_000);
  await vi.advanceTimersByTimeAsync(5_000);
  phone.wifiName = async () => 'Home';
  await vi.advanceTimersByTimeAsync(10_000);
  expect(step()).toBe('WAIT_FOR_DEVICE_CONNECTION');
});

const FOUNTAIN = 'TOVRA-fountain';
const LAMP = 'TOVRA-lamp';
const FAR = 'TOVRA-far';
const MUTE = 'TOVRA-mute';

it.each<[next: string, first: string, bluetooth: string[], wifi: string[], taken: string]>([
  ['a lamp', FOUNTAIN, [FOUNTAIN, LAMP], [], `connect ${LAMP}`],
  ['a lamp without Bluetooth', FOUNTAIN, [FOUNTAIN], [FOUNTAIN, LAMP], `join ${LAMP}`],
  ['a lamp farther away', FOUNTAIN, [], [FOUNTAIN, LAMP], `join ${LAMP}`],
  ['nothing else', FOUNTAIN, [FOUNTAIN], [FOUNTAIN], `connect ${FOUNTAIN}`],
  ['a lamp', FAR, [FAR, LAMP], [], `connect ${LAMP}`],
  ['a lamp', MUTE, [MUTE, LAMP], [], `connect ${LAMP}`],
])('finds %s after rejecting %s', async (_next, _first, bluetooth, wifi, expected) => {
  let found = '';
  const describe = () => ({ ...ident, product_id: found === FOUNTAIN ? '@tovra.drinu' : ident.product_id });
  phone.bluetoothScan = async () => bluetooth.map((name) => ({ name, serviceUuid: name }));
  phone.bluetoothConnect = async (name) => {
    found = name;
    phoneLog.push(`connect ${name}`);
    if (name === FAR) throw new Error('out of reach');
  };
  phone.bluetoothSend = async () => (found === MUTE ? '' : JSON.stringify({ ident: describe() }));
  phone.wifiScan = async () => wifi.map((SSID, index) => ({ SSID, level: -40 - index }));
  phone.wifiJoin = async (ssid) => {
    found = ssid;
    phoneLog.push(`join ${ssid}`);
    answer = scanResults(describe());
  };
  start();
  await eventually(() => expect(['UNSUPPORTED_DEVICE', 'FACTORY_RESET', 'ERROR']).toContain(step()));
  phoneLog.length = 0;
  send({ type: step() === 'ERROR' ? 'RETRY' : 'NEXT' });
  await eventually(() => expect(phoneLog.find((what) => /^(connect|join) /.test(what))).toBe(expected));
});

it.each<[product: string, next: OnboardingSteps, isAskedFor: boolean]>([
  ['@tovra.lighting.tr-vqmx5.rgbcw', 'LENGTH_DETECTION', false],
  // The purifier's wizard switches the light, so the app needs the product's configuration.
  ['@tovra.cleaning.airpurifier1', 'AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS', true],
])('adds the steps that only a new %s needs', async (product_id, next, isAskedFor) => {
  answer = scanResults({ ...ident, product_id });
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  send({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect([step(), dispatched.includes(configUpdateSignal.type)]).toEqual([next, isAskedFor]);
});
