import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { sleep } from '#/core/time';
import { cloud } from './testing/phonesAtHome';
import { setUp, startSetUpAtHome } from './testing/startSetUpAtHome';

// A lamp that was reset has to be set up again. The app then deletes its old record from the cloud, and adds a new one.

// Pauses before a deletion in the cloud is repeated or finished, shorter than in the real app.
const times = { deletionRetry: 500, settling: 1_500 };
beforeAll(() => startSetUpAtHome({ times }));
beforeEach(() => {
  // The cloud can't reach lamps any more. Its response has the status 200 even then.
  const body = { msg: 'device is probably offline' };
  cloud.faults.add({ what: 'GET /device/*/ping', status: 200, body });
});
afterEach(async () => {
  cloud.faults.clear();
  await setUp.cleanUp();
});

describe.each([
  ['over its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['over Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a reset lamp that is set up again %s', (_, { name, hasBluetooth }) => {
  it('stays in the cloud after the setup', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });

    await setUp.finish();

    await sleep(1_000); // by now, a repeated deletion would have removed the new record as well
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
