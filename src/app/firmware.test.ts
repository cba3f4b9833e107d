import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

// The phone downloads new firmware from the cloud, and shares the file with the lamps at home.

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

const OLD_VERSION = 'V1.1.1.310';
const NEW_VERSION = 'V1.1.1.312';

let app: Phone;

beforeEach(startHome);
beforeEach(async () => {
  announce.mockClear();
  app = await startPhoneWithDevices();
});

describe('when the user updates two lamps of the same model,', () => {
  let left: SimulatedDevice;
  let right: SimulatedDevice;

  beforeEach(async () => {
    left = await addOutdatedLamp('Left lamp');
    right = await addOutdatedLamp('Right lamp');
  });

  it('the app and the cloud know their new version', async () => {
    await update(left, right);

    const { useUpdateQueueStore } = await import('#/firmware/updateQueueStore');
    for (const lamp of [left, right]) {
      const updated = { updateState: 'INSTALLED', firmwareVersion: NEW_VERSION };
      await vi.waitFor(() => expect(getRecord(lamp)).toMatchObject(updated));
      const stored = { localDeviceId: lamp.deviceId, firmwareVersion: NEW_VERSION }; // for other phones
      await vi.waitFor(() =>
        expect(cloud.storedAccount.settings.devices).toContainEqual(expect.objectContaining(stored)),
      );
      // no longer in the list of updates
      await vi.waitFor(() => expect(useUpdateQueueStore.getState().queue).not.toHaveProperty(lamp.deviceId));
    }
  });

  it('screen readers announce the result of each update', async () => {
    const { announceUpdates } = await import('#/firmware/updates/announceUpdates');
    announceUpdates();

    await update(left, right);

    await vi.waitFor(() =>
      expect(announce.mock.calls).toEqual([
        ['Left lamp: Update installed'],
        ['Right lamp: Update installed'],
      ]),
    );
  });

  it('the lamps get one file from the phone, one after the other', async () => {
    await update(left, right);

    const downloads = cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/'));
    expect(downloads).toHaveLength(1);

    const commands = [...left.journal.list('fw_update'), ...right.journal.list('fw_update')];
    const fromPhone = { url: expect.stringContaining(`http://${app.phone.address}:49159/`) };
    expect(commands).toHaveLength(2);
    for (const { body } of commands) expect(body).toMatchObject(fromPhone);

    const pause = commands[1]!.at - commands[0]!.at;
    expect(pause).toBeGreaterThan(1000); // a lamp needs two seconds to store the file
    expect(pause).toBeLessThan(10_000); // the app only waits that long after a failure
  });
});

it('a lamp that was just updated isn’t updated again, even if it is still in the list', async () => {
  const { useUpdateQueueStore } = await import('#/firmware/updateQueueStore');
  const { runUpdates } = await import('#/firmware/updates/runUpdates');
  const lamp = await addOutdatedLamp('Lamp');
  const queue = await update(lamp);
  await vi.waitFor(() => expect(getRecord(lamp).firmwareVersion).toBe(NEW_VERSION));

  useUpdateQueueStore.setState({ queue });
  await runUpdates();

  expect(lamp.journal.list('fw_update')).toHaveLength(1);
});

it('the phone stops sharing files when the user logs out', async () => {
  const requestFile = () => fetch(`http://${app.phone.address}:49159/ping.json`);
  expect((await requestFile()).status).toBe(403); // the phone shares files, but only with its devices

  app.dispatch(accountActions.logout());

  await vi.waitFor(() => expect(requestFile()).rejects.toThrow());
});

const getRecord = ({ deviceId }: SimulatedDevice) => app.getState().devices[deviceId]!;

/** Adds a lamp to the home, and waits until the app controls it. */
async function addOutdatedLamp(name: string): Promise<SimulatedDevice> {
  const { productId, hardwareRevision } = home.device('Bedside lamp').record; // The cloud has a new version for it.
  const lamp = await home.addDevice({ name, productId, hardwareRevision, firmwareVersion: OLD_VERSION });
  await app.untilRoute(lamp, 'local');
  return lamp;
}

/**
 * Selects these lamps in the list of updates, and updates them. When they have restarted, resolves to the list as it was
 * before.
 */
async function update(...lamps: SimulatedDevice[]) {
  const { useUpdateQueueStore } = await import('#/firmware/updateQueueStore');
  const { runUpdates } = await import('#/firmware/updates/runUpdates');
  await useUpdateQueueStore.getState().refreshQueue(lamps.map(getRecord));
  useUpdateQueueStore.getState().selectAll();
  const { queue } = useUpdateQueueStore.getState();
  await runUpdates();
  for (const lamp of lamps)
    await vi.waitFor(() => {
      expect(lamp.firmwareVersion).toBe(NEW_VERSION);
      expect(lamp.connected).toBe(true);
    });
  return queue;
}
