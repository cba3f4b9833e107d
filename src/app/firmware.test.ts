import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { FWUpdateEvent } from '#/communication/clients/firmwareReports';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

const OLD_VERSION = 'V1.1.1.310';
const NEW_VERSION = 'V1.1.1.312';

let home: TestHome;
let app: AppAtHome;
let firmware: Awaited<ReturnType<typeof loadFirmware>>;

/** Imports the functions that the app's screens use, from the modules of the test app. */
const loadFirmware = async () => ({
  ...(await import('#/firmware/updateQueueStore')),
  ...(await import('#/firmware/updates/runUpdates')),
  ...(await import('#/firmware/updates/announceUpdates')),
  ...(await import('#/firmware/engine/settleUpdate')),
  ...(await import('#/firmware/updateUtils')),
});

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home, { trusted: home.cloud.certificate });
  firmware = await loadFirmware();
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const getRecord = ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId]!;
const getRecords = () => app.getDeviceList(app.store.getState());
const getUpdates = () => firmware.useUpdateQueueStore.getState();

/** Adds a lamp to the home, and waits until the app controls it. */
async function addOutdatedLamp(name: string): Promise<SimulatedDevice> {
  const { productId, hardwareRevision } = home.device('Bedside lamp').record;
  const lamp = await home.addDevice({ name, productId, hardwareRevision, firmwareVersion: OLD_VERSION });
  await app.untilRoute(lamp, 'local');
  return lamp;
}

describe('the list of available updates', () => {
  let vacuum: SimulatedDevice;

  beforeEach(async () => {
    vacuum = home.device('Robot vacuum');
    firmware.useUpdateQueueStore.setState({ lastRefresh: undefined, queue: {} });
    await getUpdates().refreshIfNeeded(getRecords());
    getUpdates().toggleQueueItemSelection(vacuum.deviceId);
    expect(getUpdates().getQueueItem(vacuum.deviceId)).toMatchObject({ isSelected: true });
  });

  it('contains only devices for which the cloud has another version', async () => {
    expect(await getUpdates().refreshQueue(getRecords()), 'the check has worked').toBe(true);

    expect(getUpdates().getQueueItem(home.device('Bedside lamp').deviceId)).toBeDefined();
    expect(getUpdates().getQueueItem(home.device('Kitchen lamp').deviceId)).toBeUndefined();
  });

  it('keeps the user’s selection if it is opened again', async () => {
    await getUpdates().refreshIfNeeded(getRecords());

    expect(getUpdates().getQueueItem(vacuum.deviceId)).toMatchObject({ isSelected: true });
  });

  it('keeps the user’s selection, and also shows a device that was added since', async () => {
    const newLamp = await addOutdatedLamp('New lamp');

    await getUpdates().refreshIfNeeded(getRecords());

    expect(getUpdates().getQueueItem(newLamp.deviceId)).toBeDefined();
    expect(getUpdates().getQueueItem(vacuum.deviceId)).toMatchObject({ isSelected: true });
  });

  it('keeps what was found before if a check fails', async () => {
    const before = getUpdates().queue;
    home.cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
    onTestFinished(() => home.cloud.faults.clear());

    expect(await getUpdates().refreshQueue(getRecords())).toBe(false);

    expect(getUpdates().queue).toEqual(before);
  });
});

describe('an update of two lamps of the same model', () => {
  let lamps: SimulatedDevice[];

  beforeAll(async () => {
    lamps = [await addOutdatedLamp('Left lamp'), await addOutdatedLamp('Right lamp')];
    await getUpdates().refreshQueue(getRecords());
    const otherDevices = home.devices.filter((device) => !lamps.includes(device));
    for (const { deviceId } of otherDevices) getUpdates().deleteQueueItem(deviceId);
    getUpdates().selectAll();
    const stopAnnouncing = firmware.announceUpdates();
    await firmware.runUpdates();
    // The lamp that was updated last is still listed for a moment. The next run has to skip it.
    expect(getUpdates().getQueueItem(lamps[1]!.deviceId)).toBeDefined();
    await firmware.runUpdates();
    return stopAnnouncing;
  });

  it('installs the new version on both', async () => {
    for (const lamp of lamps)
      await vi.waitFor(() =>
        expect(getRecord(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: NEW_VERSION }),
      );
  });

  it('is announced to users of screen readers', async () => {
    await vi.waitFor(() =>
      expect(announce.mock.calls).toEqual([
        ['Left lamp: Update installed'],
        ['Right lamp: Update installed'],
      ]),
    );
  });

  it('is reported to the cloud, or other phones would offer it again', async () => {
    const getVersionInCloud = ({ deviceId }: SimulatedDevice) =>
      home.cloud.storedAccount.settings.devices.find(({ localDeviceId }) => localDeviceId === deviceId)
        ?.firmwareVersion;
    for (const lamp of lamps) await vi.waitFor(() => expect(getVersionInCloud(lamp)).toBe(NEW_VERSION));
  });

  it('downloads the image once, and passes it on to the lamps one after the other', () => {
    const downloads = home.cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/'));
    expect(downloads).toHaveLength(1);

    const [left, right] = lamps.map(({ journal }) => journal.list('fw_update'));
    const fromPhone = expect.objectContaining({ url: expect.stringContaining(':49159/') });
    expect(left).toEqual([expect.objectContaining({ body: fromPhone })]);
    expect(right).toEqual([expect.objectContaining({ body: fromPhone })]);
    // A lamp takes 2 s to write the image. The app pauses for 10 s only if an update has failed.
    expect(right![0]!.at - left![0]!.at).toBeGreaterThan(1000);
    expect(right![0]!.at - left![0]!.at).toBeLessThan(10_000);
  });

  it('is not repeated by a run that starts right after it', () => {
    for (const { journal } of lamps) expect(journal.list('fw_update')).toHaveLength(1);
  });

  it('disappears from the list', async () => {
    for (const { deviceId } of lamps)
      await vi.waitFor(() => expect(getUpdates().getQueueItem(deviceId)).toBeUndefined());
  });
});

describe('an update that is being installed', () => {
  let lamp: SimulatedDevice;
  let firmwareVersion: string | undefined;

  beforeEach(() => {
    lamp = home.device('Bedside lamp');
    ({ firmwareVersion } = getRecord(lamp));
    onTestFinished(() => changeRecord({ firmwareVersion }));
  });

  const changeRecord = (fields: Partial<DeviceRecord>) =>
    firmware.updateUtils.updateDevice({ localDeviceId: lamp.deviceId, ...fields });

  it.each(['mcu', '', 'w600', 'esp'] as const)(
    'has failed if the device reports no result in time (target: "%s")',
    async (updateTarget) => {
      changeRecord({
        updateState: 'INSTALLING',
        updateTarget,
        firmwareUpdateTargetVersion: 'V9',
        firmwareUpdateRunningUntil: 1,
      });

      await firmware.settleAtDeadline(getRecord(lamp), firmware.updateUtils);

      expect(getRecord(lamp)).toMatchObject({ updateState: 'ERROR', firmwareVersion });
    },
  );

  it.each([
    ['has worked if the device reports the target version', { target: 'V9', updateState: 'INSTALLED' }],
    ['has failed if the device reports the old version', { target: 'V10', updateState: 'ERROR' }],
  ])('%s', (_, { target, updateState }) => {
    changeRecord({
      updateState: 'INSTALLING',
      firmwareVersion: 'V9',
      firmwareUpdateTargetVersion: target,
    });

    firmware.settleByReport({
      eventSource: FWUpdateEvent.WEB_SOCKET,
      device: getRecord(lamp),
      data: { fwVersion: 'V9' },
      updateUtils: firmware.updateUtils,
    });

    expect(getRecord(lamp)).toMatchObject({ updateState });
  });
});

it('the file server for updates only runs while a user is logged in', async () => {
  const requestFile = () => fetch(`http://${app.phone.address}:49159/ping.json`);
  expect((await requestFile()).status).toBe(403);

  app.store.dispatch(app.accountActions.logout());
  onTestFinished(() => app.logIn(home.cloud.demoAccount));

  await vi.waitFor(() => expect(requestFile()).rejects.toThrow());
});
