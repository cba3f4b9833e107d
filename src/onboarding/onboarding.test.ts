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

/** What was done with the phone, and said to the device. */
const done: string[] = [];
let phone: PhoneCalls;
let tell: PhoneEvents;
/** The new device's answer to the app's question. */
let answer: Uint8Array | undefined;
let run: OnboardingRun;
let store: ReturnType<typeof openStore>;

/** The types of all actions. */
const heard: string[] = [];
const openStore = () =>
  createTestStore(
    [accountSlice, appSlice, clientSlice, connectionsSlice, devicesSlice, wifiSlice],
    ({ type }) => heard.push(type),
  );

const note = (what: string) => async () => void done.push(what);
const fail = (reason: string) => async (): Promise<never> => {
  throw new Error(reason);
};
const silence = () => new Promise<never>(() => {});

/** At home, with Bluetooth off and one new lamp that has opened its Wi-Fi. */
const createPhone = () =>
  ({
    storageGet: async () => new TextEncoder().encode('granted'),
    wifiName: async () => 'Home',
    wifiScan: async () => [{ SSID: 'TOVRA-123456', level: -60 }],
    wifiJoin: async (ssid, password) => void done.push(`join ${ssid} ${password}`),
    wifiBind: async (isBound) => void done.push(isBound ? 'bind' : 'release'),
    bluetoothPrepare: async () => {},
    bluetoothScan: fail('Bluetooth is off'),
    bluetoothConnect: async (uuid) => void done.push(`connect ${uuid}`),
    bluetoothSetProof: async () => {},
    bluetoothProof: async () => '',
    bluetoothSend: async (endpoint, text) => {
      done.push(`${endpoint} ${text}`);
      return JSON.stringify({ ident });
    },
    bluetoothNetworks: async () => [],
    bluetoothProvision: async (ssid, password) => void done.push(`provision ${ssid} ${password}`),
    bluetoothDisconnect: note('leave Bluetooth'),
    tcpConnect: async (_id, { host, port }) => {
      done.push(`connect ${host}:${port}`);
      return { local: { address: '', port: 0 }, remote: { address: '', port: 0 } };
    },
    tcpWrite: async (id, packet) => {
      const message = new TextDecoder().decode(packet.subarray(4));
      done.push(message);
      if (message === '{"type":"scan_wifi"}' && answer) tell.tcpData(id, answer);
    },
    tcpDestroy: note('disconnect'),
  }) as Partial<PhoneCalls> as PhoneCalls;

const turnBluetoothOn = () => {
  phone.bluetoothScan = async () => [{ name: 'TOVRA-123456', serviceUuid: 'lamp' }];
};

function silenceAt(silent: string) {
  const { bluetoothSend } = phone;
  phone.bluetoothSend = (endpoint, text) => (endpoint === silent ? silence() : bluetoothSend(endpoint, text));
}

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers();
  done.length = heard.length = 0;
  answer = scanResults(ident);
  store = openStore();
  store.dispatch(appActions.setSkipOnboardingNotice(true));
  phone = createPhone();
  tell = attachPretendPhone(new Proxy(phone, { get: (_, call: keyof PhoneCalls) => phone[call] }));
});
afterEach(() => {
  run.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const say = (event: OnboardingEvents) => run.actor.send(event);
const known = () => run.actor.getSnapshot().context;

/** The user takes the device that is found, and names the home network. Whoever is led back to it decides anew. */
function start() {
  run = startOnboarding({
    addNewRestClient: async () => {},
    runRestConnectionDiscoveryInterval: () => void done.push('search'),
    enableCloudConnectionOnDevice: () => {},
    showToast: () => {},
  });
  let shown = '';
  run.actor.subscribe(({ value }) => {
    if (value === shown) return;
    shown = value;
    if (value === 'DISPLAY_DEVICE_INFO') say({ type: 'NEXT' });
    if (value !== 'WIFI_PROMPT' || known().returnsTo) return;
    say({ type: 'ENTER_SSID', data: 'Gäste' });
    say({ type: 'ENTER_PASSWORD', data: 'geheim' });
    say({ type: 'SUBMIT' });
  });
}

/** Lets the time run until this holds. */
const eventually = (check: () => void) =>
  vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(500);
    check();
  });
const step = () => run.actor.getSnapshot().value;
const reach = (wanted: OnboardingSteps) => eventually(() => expect(step()).toBe(wanted));

it('hands the nearest device new keys and the home network', async () => {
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
  expect(done).toEqual([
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

it('hands a device over Bluetooth its keys first, and then the network', async () => {
  turnBluetoothOn();
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  const { aesKey, accessToken } = known();
  expect(done).toEqual([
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
])('remembers the keys before a device gets them %s', async (_, prepare) => {
  prepare();
  start();
  const remembered: unknown[] = [];
  vi.spyOn(done, 'push').mockImplementation((what) => {
    if (what.includes('aes_key')) remembered.push(store.getState().devices[ident.unit_id]?.aesKey);
    return 0;
  });
  await reach('START_NETWORK_LISTENERS');
  expect(remembered).toEqual([known().aesKey]);
});

it('believes nobody who announces a device over Bluetooth, as soon as it is remembered', async () => {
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
  ['a phone that stays with the home', 'OE-FWI', 'no', () => { phone.wifiBind = fail('no'); }],
  ['a device that lets nobody in', 'OE-CTC', 'no', () => { phone.tcpConnect = fail('no'); }],
  ['a silent device', 'OE-GDI', 'OE-DTO', () => { answer = undefined; }],
  ['a message nobody knows', 'OE-GDI', 'OE-WMT', () => { answer = envelope('{}', 2); }],
  ['half an answer', 'OE-GDI', 'fw_build', () => { answer = scanResults({ ...ident, fw_build: undefined }); }],
  ['a device without a proof', 'OE-BLE_ERR', 'no', () => { turnBluetoothOn(); phone.bluetoothProof = fail('no'); }],
  ['a device that is silent over Bluetooth', 'OE-GDI', 'OE-DTO', () => { turnBluetoothOn(); phone.bluetoothSend = silence; }],
  ['a device that lists no networks', 'OE-RSC', 'OE-DTO', () => { turnBluetoothOn(); phone.bluetoothNetworks = silence; }],
  ['a device that takes no keys', 'OE-SDA', 'OE-DTO', () => { turnBluetoothOn(); silenceAt('pmr-data'); }],
  ['a device that hears no network', 'OE-RSC', 'no', () => { turnBluetoothOn(); phone.bluetoothNetworks = fail('no'); }],
])('tells of %s by a code of its own', async (_, errorCode, message, cause) => {
  cause();
  start();
  await reach('ERROR');
  expect(known().error).toEqual({ errorCode, message: expect.stringContaining(message) });
  expect(store.getState().devices).toEqual({});
});

it('joins six times and searches three times, after a retry as before', async () => {
  const search = vi.fn(async () => []);
  const join = vi.fn(fail('no'));
  Object.assign(phone, { bluetoothScan: search, wifiJoin: join });
  start();
  for (const round of [1, 2]) {
    await reach('ERROR');
    expect([search.mock.calls.length, join.mock.calls.length]).toEqual([3 * round, 6 * round]);
    say({ type: 'RETRY' });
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
  ['in its Wi-Fi', 'TOVRA-123456', ['bind', 'connect 10.42.42.10:2223'], () => {}],
  ['at home again', 'Home', ['leave Bluetooth', 'release', 'join'], () => {}],
  ['connected over Bluetooth', 'Home', ['leave Bluetooth', 'release', 'connect lamp'], breakBluetooth],
  ['beside a virtual one', 'Home', ['bind', 'connect 127.0.20.9:2223'], setUpVirtualDevice],
])('gets on with new keys after it lost the device %s', async (_, wifiName, next, prepare) => {
  answer = scanResults({});
  prepare();
  start();
  if (known().skipAP) {
    await reach('VIRTUAL_DEVICE');
    say({ type: 'SUBMIT' });
  }
  await reach('ERROR');
  const { aesKey } = known();
  done.length = 0;
  phone.wifiName = async () => wifiName;
  say({ type: 'RETRY' });
  await eventually(() =>
    expect(done.slice(0, next.length)).toEqual(next.map((what) => expect.stringContaining(what))),
  );
  await eventually(() => expect(known().aesKey).not.toBe(aesKey));
});

it('gives the phone its network back, however early the user leaves', async () => {
  let joined = () => {};
  phone.wifiJoin = () =>
    new Promise((resolve) => {
      joined = () => {
        done.push('joined');
        resolve();
      };
    });
  start();
  await reach('CONNECT_AP');
  await vi.advanceTimersByTimeAsync(3000);
  run.end();
  await vi.advanceTimersByTimeAsync(1000);
  expect(done).toEqual(['leave Bluetooth']);
  joined();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(done).toEqual(['leave Bluetooth', 'joined', 'release']);
});

it('does not take the Wi-Fi of a device for the home, and releases the phone again if it stays there', async () => {
  phone.wifiName = async () => 'TOVRA-123456';
  start();
  await reach('WIFI_RECONNECT_TIMEOUT');
  expect(done.filter((what) => what === 'release')).toHaveLength(1);
  phone.wifiName = async () => 'Home';
  say({ type: 'NEXT' });
  // A second tap changes nothing.
  say({ type: 'NEXT' });
  await reach('START_NETWORK_LISTENERS');
  expect(done.filter((what) => what === 'release')).toHaveLength(2);
});

const localDeviceId = ident.unit_id;
const connections = (type: ConnectionType): Connections => ({
  [localDeviceId]: { localDeviceId, type, status: ConnectionStatus.connected },
});

it('waits 45 seconds for the device, whatever else connects, and again when asked to', async () => {
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  for (let second = 0; second < 44; second++) {
    say({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.cloud) });
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(step()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(1000);
  expect([step(), known().error?.errorCode]).toEqual(['ERROR_DEVICE_CONNECTION', 'OE-WFD']);
  phone.wifiScan = async () => [{ SSID: 'TOVRA-other', level: -40 }];
  say({ type: 'RETRY_DEVICE_CONNECTION' });
  await vi.advanceTimersByTimeAsync(40_000);
  say({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect(step()).toBe('FINISHED');
  expect(store.getState().devices[localDeviceId]).toMatchObject({ onboardingComplete: true, ssid: 'Gäste' });
});

it.each([
  ['has told that it could not join only once it waits for nobody', 6, []],
  ['may be slow as soon as its time is over', 3, ['search']],
])('looks for a device that %s', async (_, told, searches) => {
  turnBluetoothOn();
  phone.bluetoothSend = async () => JSON.stringify({ ident: { ...ident, hw_version: '3' } });
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  tell.provisioning(told);
  await reach('ERROR_DEVICE_CONNECTION');
  expect(done.filter((each) => each === 'search')).toEqual(searches);
  phone.bluetoothScan = async () => [];
  phone.wifiScan = async () => [];
  say({ type: 'RETRY_DEVICE_CONNECTION' });
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  expect(done).toContain('search');
});

it('forgets a device whose user leaves at the password that was wrong', async () => {
  start();
  await reach('ERROR_DEVICE_CONNECTION');
  say({ type: 'RETRY_DEVICE_CONNECTION' });
  await reach('WIFI_PROMPT');
  expect(store.getState().devices).toHaveProperty(localDeviceId);
  run.end();
  expect(store.getState().devices).toEqual({});
});

/** The clock goes on; timers stand still. */
const sleepPhone = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds);

it('gives the device its time after the phone has slept', async () => {
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(40_000);
  sleepPhone(600_000);
  await vi.advanceTimersByTimeAsync(44_000);
  expect(step()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(3_000);
  expect(step()).toBe('ERROR_DEVICE_CONNECTION');
  // It comes all the same.
  say({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect(step()).toBe('FINISHED');
});

it('hears a device over Bluetooth after the phone has slept', async () => {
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

it('gives the phone time to come home after it has slept', async () => {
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
])('finds %s after it has turned down %s', async (_next, _first, bluetooth, wifi, taken) => {
  let found = '';
  const describe = () => ({ ...ident, product_id: found === FOUNTAIN ? '@tovra.drinu' : ident.product_id });
  phone.bluetoothScan = async () => bluetooth.map((name) => ({ name, serviceUuid: name }));
  phone.bluetoothConnect = async (name) => {
    found = name;
    done.push(`connect ${name}`);
    if (name === FAR) throw new Error('out of reach');
  };
  phone.bluetoothSend = async () => (found === MUTE ? '' : JSON.stringify({ ident: describe() }));
  phone.wifiScan = async () => wifi.map((SSID, index) => ({ SSID, level: -40 - index }));
  phone.wifiJoin = async (ssid) => {
    found = ssid;
    done.push(`join ${ssid}`);
    answer = scanResults(describe());
  };
  start();
  await eventually(() => expect(['UNSUPPORTED_DEVICE', 'FACTORY_RESET', 'ERROR']).toContain(step()));
  done.length = 0;
  say({ type: step() === 'ERROR' ? 'RETRY' : 'NEXT' });
  await eventually(() => expect(done.find((what) => /^(connect|join) /.test(what))).toBe(taken));
});

it.each<[product: string, next: OnboardingSteps, isAskedFor: boolean]>([
  ['@tovra.lighting.tr-vqmx5.rgbcw', 'LENGTH_DETECTION', false],
  // Its wizard switches the light, for which the app must know the product.
  ['@tovra.cleaning.airpurifier1', 'AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS', true],
])('asks the owner of a new %s what only this product needs', async (product_id, next, isAskedFor) => {
  answer = scanResults({ ...ident, product_id });
  start();
  await reach('WAIT_FOR_DEVICE_CONNECTION');
  say({ type: 'UPDATE_CONNECTIONS', data: connections(ConnectionType.local) });
  expect([step(), heard.includes(configUpdateSignal.type)]).toEqual([next, isAskedFor]);
});
