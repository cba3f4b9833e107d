import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { adoptDevice } from '../../simulated-home/cloud/demoAccount';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  Object.assign(setUp.app.connectionTimes, {
    serverStart: 1_000,
    serverPing: 200,
    serverRetry: 100,
    deletionRetry: 500,
    settling: 1_500,
  });
});
afterEach(async () => {
  setUp.home.cloud.faults.clear();
  await setUp.tidy();
});
afterAll(() => setUp.close());

const pass = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const isInCloud = ({ deviceId }: SimulatedDevice) =>
  setUp.home.cloud.data.value.devices.some((device) => device.deviceId === deviceId);

type Way = [name: string, revision: string, hasBluetooth: boolean];
const ways: Way[] = [
  ['over its own Wi-Fi', '2', false],
  ['over Bluetooth', '3', true],
];

/** A new lamp in reach of the user, who has found it. */
async function findNew(name: string, [way, revision, hasBluetooth]: Way): Promise<SimulatedDevice> {
  setUp.app.phone.setNetwork({ hasBluetooth });
  const lamp = await setUp.unpack(`${name} ${way}`, revision);
  expect(await setUp.find()).toBe(lamp);
  return lamp;
}

async function mistypePassword(): Promise<void> {
  const { deviceWait } = setUp.onboardingTimes;
  setUp.onboardingTimes.deviceWait = 1_000;
  await setUp.enterNetwork('Home', 'cold-welcome');
  await setUp.reach('ERROR_DEVICE_CONNECTION');
  setUp.onboardingTimes.deviceWait = deviceWait;
}

it.each<Way>([...ways, ['of the first generation', '1', false]])(
  'leads back to the password that was wrong, with a lamp %s',
  async (...way) => {
    const lamp = await findNew('Mistyped', way);
    await mistypePassword();
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true));
    await setUp.unpack(`Nearer ${way[0]}`, way[1], { level: -20 });
    setUp.say({ type: 'RETRY_DEVICE_CONNECTION' });
    await setUp.reach('WIFI_PROMPT');
    const { device, ssid, password } = setUp.known();
    expect([device.unit_id, ssid, password]).toEqual([lamp.deviceId, 'Home', 'cold-welcome']);
    await setUp.goHome();
    await setUp.reach('FINISHED');
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
  },
);

it.each(ways)('waits for a new lamp %s until it has answered', async (...way) => {
  const lamp = await findNew('Slow', way);
  lamp.atHome.faults.freeze(); // it announces itself all the same
  await setUp.goHome();
  await lamp.journal.waitFor(({ what }) => what.startsWith('PUT'));
  await pass(2_000); // every check of its server has failed by now
  await setUp.reach('WAIT_FOR_DEVICE_CONNECTION');
  lamp.atHome.faults.thaw();
  await setUp.reach('FINISHED');
});

it.each(ways)('leaves nothing of a new lamp %s whose set-up is cancelled', async (...way) => {
  const lamp = await findNew('Given up', way);
  await mistypePassword();
  expect([isInCloud(lamp), !!setUp.recordOf(lamp)]).toEqual([true, true]);
  setUp.cancel();
  setUp.leave();
  expect(setUp.recordOf(lamp)).toBeUndefined();
  await vi.waitFor(() => expect(isInCloud(lamp)).toBe(false));
});

it.each([
  ['cancelled', () => setUp.cancel()],
  ['left', () => {}],
])('keeps a lamp whose set-up is %s after another phone has brought it home', async (how, cancel) => {
  const lamp = await findNew(`Taken over, ${how}`, ways[1]!);
  await mistypePassword();
  const { cloud } = setUp.home;
  const { id } = cloud.data.value.devices.find(({ deviceId }) => deviceId === lamp.deviceId)!;
  const ofOther = { cloudDeviceId: id, accessToken: 'of the other phone', onboardingComplete: true };
  adoptDevice(cloud, { ...lamp.record, ...ofOther });
  await pass(500);
  await vi.waitFor(() => expect(setUp.app.isQuiet()).toBe(true), 10_000);
  cancel();
  setUp.leave();
  await vi.waitFor(() => expect(setUp.recordOf(lamp)).toMatchObject(ofOther));
  await pass(500);
  expect(isInCloud(lamp)).toBe(true);
});

it.each([
  ['Dining lamp', 'over its own Wi-Fi', false],
  ['Sofa lamp', 'over Bluetooth', true],
])(
  'takes the %s home again %s after a reset, and out of the cloud if that is cancelled',
  async (name, _, hasBluetooth) => {
    setUp.app.phone.setNetwork({ hasBluetooth });
    setUp.home.cloud.faults.add({
      what: 'GET /device/*/ping',
      status: 200,
      body: { msg: 'device is probably offline' },
    });
    const lamp = setUp.home.device(name);
    await lamp.reset();
    expect(await setUp.find()).toBe(lamp);
    await setUp.goHome();
    await setUp.reach('FINISHED');
    await pass(2 * setUp.app.connectionTimes.deletionRetry);
    expect(isInCloud(lamp)).toBe(true);
    setUp.leave();

    await lamp.reset();
    expect(await setUp.find()).toBe(lamp);
    setUp.say({ type: 'NEXT' });
    await setUp.reach('WIFI_PROMPT');
    setUp.leave();
    await vi.waitFor(() => expect(isInCloud(lamp)).toBe(false));
  },
);

it.each([
  ['Kitchen lamp', 'its own Wi-Fi', 'scan_wifi', false],
  ['Bedside lamp', 'its own Wi-Fi', 'scan_wifi', false],
  ['Kitchen lamp', 'Bluetooth', 'pmr-id', true],
  ['Bedside lamp', 'Bluetooth', 'pmr-id', true],
])(
  'leaves the %s alone when a stranger claims over %s to be it',
  async (name, way, question, hasBluetooth) => {
    setUp.app.phone.setNetwork({ hasBluetooth });
    const lamp = setUp.home.device(name);
    const { localDeviceId: unit_id, productId: product_id } = lamp.record;
    await vi.waitFor(() => expect(setUp.app.connectionOf(unit_id)?.status).toBe('connected'), 20_000);
    const stranger = await setUp.unpack(`${name} over ${way}`, '3');
    const ident = {
      unit_id,
      product_id,
      fw_version: 'V1',
      fw_build: '1',
      hw_version: '3',
      manufacturer_id: '',
    };
    stranger.faults.add({ what: question, body: { type: 'scan_wifi_results', ident } });
    await setUp.find();
    setUp.say({ type: 'NEXT' });
    await setUp.reach('ERROR');
    expect(setUp.known().error?.errorCode).toBe('OE-DIU');
    expect([!!setUp.recordOf(lamp), isInCloud(lamp), lamp.journal.list('factory_reset')]).toEqual([
      true,
      true,
      [],
    ]);
  },
);
