import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

const DELETION_RETRY = 500;

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  Object.assign(setUp.app.connectionTimeouts, { deletionRetry: DELETION_RETRY, settling: 1_500 });
});
afterEach(async () => {
  setUp.home.cloud.faults.clear();
  await setUp.cleanUp();
});
afterAll(() => setUp.close());

describe.each([
  ['over its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['over Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a lamp of the home that was reset and is set up again %s', (_, { name, hasBluetooth }) => {
  beforeEach(() => {
    // The cloud may leave out the field `connected`.
    const answer = { msg: 'device is probably offline' };
    setUp.home.cloud.faults.add({ what: 'GET /device/*/ping', status: 200, body: answer });
  });

  it('stays in the cloud', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });
    await setUp.enterHomeNetwork();
    await setUp.untilStep('FINISHED');

    await new Promise((resolve) => setTimeout(resolve, 2 * DELETION_RETRY));
    expect(setUp.isInCloud(lamp)).toBe(true);
  });

  it('is removed from the cloud if the user leaves before it has a network', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });
    setUp.send({ type: 'NEXT' });
    await setUp.untilStep('WIFI_PROMPT');

    setUp.leave();

    await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
  });
});

describe.each([
  ['its own Wi-Fi', { hasBluetooth: false, identRequest: 'scan_wifi' }],
  ['Bluetooth', { hasBluetooth: true, identRequest: 'pmr-id' }],
])(
  'a stranger’s device that pretends over %s to be a lamp of the home',
  (_, { hasBluetooth, identRequest }) => {
    it.each([
      ['Kitchen lamp', 'of the first generation'],
      ['Bedside lamp', 'of a newer generation'],
    ])('is refused, and the %s (%s) stays as it is', async (name) => {
      const lamp = setUp.home.device(name);
      await vi.waitFor(() => expect(setUp.app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
      setUp.app.phone.setNetwork({ hasBluetooth });
      const stranger = await setUp.unpack('Stranger', '3');
      const ident = {
        unit_id: lamp.deviceId,
        product_id: lamp.productId,
        fw_version: 'V1',
        fw_build: '1',
        hw_version: '3',
        manufacturer_id: '',
      };
      stranger.faults.add({ what: identRequest, body: { type: 'scan_wifi_results', ident } });

      await setUp.find();
      setUp.send({ type: 'NEXT' });
      await setUp.untilStep('ERROR');

      expect(setUp.getContext().error?.errorCode).toBe('OE-DIU'); // the device is in use
      expect(setUp.recordOf(lamp)).toBeDefined();
      expect(setUp.isInCloud(lamp)).toBe(true);
      expect(lamp.journal.list('factory_reset')).toEqual([]);
    });
  },
);
