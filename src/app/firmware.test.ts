import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { getDeviceList } from '#/devices/devicesSlice';
import type { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

/*
 * The app lists all devices for which the cloud has another firmware version. The user selects those to update. The phone
 * then downloads the firmware, and shares the file with the lamps at home.
 */

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

const OLD_VERSION = 'V1.1.1.310';
const NEW_VERSION = 'V1.1.1.312';

let app: Phone;
/** The store behind the list. */
let updateQueue: typeof useUpdateQueueStore;

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices();
  updateQueue = (await app.load(() => import('#/firmware/updateQueueStore'))).useUpdateQueueStore;
});

const getRecord = ({ deviceId }: SimulatedDevice) => app.getState().devices[deviceId]!;

/** Adds a lamp to the home, and waits until the app controls it. The cloud has a new version for it. */
async function addOutdatedLamp(name: string): Promise<SimulatedDevice> {
  const { productId, hardwareRevision } = home.device('Bedside lamp').record;
  const lamp = await home.addDevice({ name, productId, hardwareRevision, firmwareVersion: OLD_VERSION });
  await app.untilRoute(lamp, 'local');
  return lamp;
}

describe('the list of updates', () => {
  beforeEach(() => updateQueue.setState({ lastRefresh: undefined, queue: {} })); // as at the start of the app

  /** Checks all devices for updates. Resolves to whether that has worked. */
  const checkAll = () => updateQueue.getState().refreshQueue(getDeviceList(app.getState()));
  /** Does what happens when the user opens the list. */
  const openList = () => updateQueue.getState().refreshIfNeeded(getDeviceList(app.getState()));

  const select = (name: string) =>
    updateQueue.getState().toggleQueueItemSelection(home.device(name).deviceId);
  const isListed = (name: string) => home.device(name).deviceId in updateQueue.getState().queue;
  const getSelected = () =>
    Object.values(updateQueue.getState().queue)
      .filter(({ isSelected }) => isSelected)
      .map(({ localDeviceId }) => home.device(localDeviceId).name);

  it('contains only devices for which the cloud has another version', async () => {
    expect(await checkAll()).toBe(true);

    expect(isListed('Bedside lamp')).toBe(true);
    expect(isListed('Kitchen lamp')).toBe(false); // runs the newest version of its model
  });

  it('keeps the user’s selection if it is opened again', async () => {
    await openList();
    select('Robot vacuum');

    await openList();

    expect(getSelected()).toEqual(['Robot vacuum']);
  });

  it('keeps the user’s selection when it adds a new device', async () => {
    await openList();
    select('Robot vacuum');

    await addOutdatedLamp('New lamp');
    await openList();

    expect(isListed('New lamp')).toBe(true);
    expect(getSelected()).toEqual(['Robot vacuum']);
  });

  it('stays as it was if a check fails', async () => {
    await openList();
    select('Robot vacuum');
    const { queue } = updateQueue.getState();

    cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
    onTestFinished(() => cloud.faults.clear());
    expect(await checkAll()).toBe(false);

    expect(updateQueue.getState().queue).toEqual(queue);
    expect(getSelected()).toEqual(['Robot vacuum']);
  });
});

describe('after the user has updated two lamps of the same model,', () => {
  let left: SimulatedDevice;
  let right: SimulatedDevice;
  /** The list of updates before the update. */
  let queue: ReturnType<typeof useUpdateQueueStore.getState>['queue'];

  beforeAll(async () => {
    left = await addOutdatedLamp('Left lamp');
    right = await addOutdatedLamp('Right lamp');
    const { announceUpdates } = await app.load(() => import('#/firmware/updates/announceUpdates'));
    announceUpdates();

    await updateQueue.getState().refreshQueue([left, right].map(getRecord));
    updateQueue.getState().selectAll();
    queue = updateQueue.getState().queue;
    announce.mockClear();
    cloud.journal.clear();
    await runUpdates();
    // The tests below need updated lamps. If the update fails, they are skipped.
    for (const lamp of [left, right])
      await vi.waitFor(() => expect(lamp.firmwareVersion, `the firmware of ${lamp.name}`).toBe(NEW_VERSION));
  });

  async function runUpdates(): Promise<void> {
    const { runUpdates } = await app.load(() => import('#/firmware/updates/runUpdates'));
    await runUpdates();
  }

  it('they are connected again after their restart', async () => {
    for (const lamp of [left, right])
      await vi.waitFor(() => expect(lamp.connected, `whether ${lamp.name} is connected`).toBe(true));
  });

  it('the app shows their new version', async () => {
    const updated = { updateState: 'INSTALLED', firmwareVersion: NEW_VERSION };
    for (const lamp of [left, right])
      await vi.waitFor(() => expect(getRecord(lamp), lamp.name).toMatchObject(updated));
  });

  it('the cloud has their new version, for other phones', async () => {
    for (const { deviceId } of [left, right]) {
      const stored = { localDeviceId: deviceId, firmwareVersion: NEW_VERSION };
      await vi.waitFor(() =>
        expect(cloud.storedAccount.settings.devices).toContainEqual(expect.objectContaining(stored)),
      );
    }
  });

  it('they are no longer in the list', async () => {
    for (const { deviceId } of [left, right])
      await vi.waitFor(() => expect(updateQueue.getState().queue).not.toHaveProperty(deviceId));
  });

  it('screen readers announce the result for each lamp', async () => {
    const results = [['Left lamp: Update installed'], ['Right lamp: Update installed']];
    await vi.waitFor(() => expect(announce.mock.calls).toEqual(results));
  });

  it('they have got one file from the phone, one after the other', () => {
    const downloads = cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/'));
    expect(downloads).toHaveLength(1);

    const commands = [...left.journal.list('fw_update'), ...right.journal.list('fw_update')];
    const fromPhone = { url: expect.stringContaining(`http://${app.address}:49159/`) };
    expect(commands).toHaveLength(2);
    for (const { body } of commands) expect(body).toMatchObject(fromPhone);

    const pause = commands[1]!.at - commands[0]!.at;
    expect(pause).toBeGreaterThan(1000); // a lamp needs two seconds to store the file
    expect(pause).toBeLessThan(10_000); // the app only waits that long after a failure
  });

  it('they aren’t updated again, even if they are still in the list', async () => {
    for (const lamp of [left, right]) await app.untilRoute(lamp, 'local'); // The app skips lamps that are restarting.
    updateQueue.setState({ queue });
    onTestFinished(() => updateQueue.setState({ queue: {} }));

    await runUpdates();

    for (const { journal } of [left, right]) expect(journal.list('fw_update')).toHaveLength(1);
  });
});

it('the phone stops sharing files when the user logs out', async () => {
  onTestFinished(() => app.logIn(cloud.demoAccount));
  const requestFile = () => fetch(`http://${app.address}:49159/ping.json`);
  expect((await requestFile()).status).toBe(403); // the phone shares files, but only with its devices

  app.dispatch(accountActions.logout());

  await vi.waitFor(() => expect(requestFile()).rejects.toThrow());
});
