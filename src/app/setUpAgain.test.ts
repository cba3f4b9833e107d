import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { adoptDevice } from '../../simulated-home/cloud/demoAccount';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  Object.assign(setUp.app.connectionTimeouts, {
    serverStart: 1_000,
    serverPing: 200,
    serverRetry: 100,
    deletionRetry: 500,
    settling: 1_500,
  });
});
afterEach(async () => {
  setUp.home.cloud.faults.clear();
  await setUp.cleanUp();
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

/** Unpacks a new lamp, which the app then finds. */
async function findNew(name: string, [way, revision, hasBluetooth]: Way): Promise<SimulatedDevice> {
  setUp.app.phone.setNetwork({ hasBluetooth });
  const lamp = await setUp.unpack(`${name} ${way}`, revision);
  expect(await setUp.find()).toBe(lamp);
  return lamp;
}

async function mistypePassword(): Promise<void> {
  const { deviceWait } = setUp.onboardingTimeouts;
  setUp.onboardingTimeouts.deviceWait = 1_000;
  await setUp.enterNetwork('Home', 'cold-welcome');
  await setUp.untilStep('ERROR_DEVICE_CONNECTION');
  setUp.onboardingTimeouts.deviceWait = deviceWait;
}

it.each<Way>([...ways, ['of the first generation', '1', false]])(
  'returns to the password prompt after a wrong password, with a lamp %s',
  async (...way) => {
    const lamp = await findNew('Mistyped', way);
    await mistypePassword();
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true));
    await setUp.unpack(`Nearer ${way[0]}`, way[1], { level: -20 });
    setUp.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setUp.untilStep('WIFI_PROMPT');
    const { device, ssid, password } = setUp.getContext();
    expect([device.unit_id, ssid, password]).toEqual([lamp.deviceId, 'Home', 'cold-welcome']);
    await setUp.enterHomeNetwork();
    await setUp.untilStep('FINISHED');
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
  },
);

it.each(ways)('waits for a new lamp %s until it has answered', async (...way) => {
  const lamp = await findNew('Slow', way);
  lamp.atHome.faults.freeze(); // the lamp still announces itself
  await setUp.enterHomeNetwork();
  await lamp.journal.waitFor(({ what }) => what.startsWith('PUT'));
  await pass(2_000); // by now, every check of the lamp's server has failed
  await setUp.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  lamp.atHome.faults.thaw();
  await setUp.untilStep('FINISHED');
});

it.each(ways)('removes a new lamp %s everywhere if its setup is cancelled', async (...way) => {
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
])('keeps a lamp whose setup is %s after another phone has finished it', async (how, cancel) => {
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
  'sets up the %s again %s after a reset, and removes it from the cloud if that is cancelled',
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
    await setUp.enterHomeNetwork();
    await setUp.untilStep('FINISHED');
    await pass(2 * setUp.app.connectionTimeouts.deletionRetry);
    expect(isInCloud(lamp)).toBe(true);
    setUp.leave();

    await lamp.reset();
    expect(await setUp.find()).toBe(lamp);
    setUp.send({ type: 'NEXT' });
    await setUp.untilStep('WIFI_PROMPT');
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
  'does not touch the %s if a stranger pretends to be it over %s',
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
    setUp.send({ type: 'NEXT' });
    await setUp.untilStep('ERROR');
    expect(setUp.getContext().error?.errorCode).toBe('OE-DIU');
    expect([!!setUp.recordOf(lamp), isInCloud(lamp), lamp.journal.list('factory_reset')]).toEqual([
      true,
      true,
      [],
    ]);
  },
);
