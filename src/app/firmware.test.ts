import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

let home: TestHome;
let app: TestApp;
let queue: typeof import('#/firmware/updateQueueStore')['useUpdateQueueStore'];
let runUpdates: typeof import('#/firmware/updates/runUpdates')['runUpdates'];
const lamp = () => home.device('Bedside lamp');
const record = (id: string) => app.store.getState().devices[id]!;
const refresh = () => queue.getState().refreshQueue(app.getDeviceList(app.store.getState()));
const waiting = () => Object.keys(queue.getState().queue).sort();

beforeAll(async () => {
  home = await startTestHome();
  const { productId, hardwareRevision } = lamp().record;
  await home.addDevice({ name: 'Twin', productId, hardwareRevision, firmwareVersion: 'V1.1.1.310' });
  const { url: cloudUrl, certificate: trusted } = home.cloud;
  app = await startTestApp({ cloudUrl, homeUrl: home.controlUrl, trusted });
  ({ useUpdateQueueStore: queue } = await import('#/firmware/updateQueueStore'));
  ({ runUpdates } = await import('#/firmware/updates/runUpdates'));
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
  await vi.waitFor(
    () => {
      for (const name of ['Bedside lamp', 'Twin'])
        expect(app.connectionOf(home.device(name).deviceId)).toMatchObject({
          type: 'local',
          status: 'connected',
        });
    },
    { timeout: 30_000, interval: 200 },
  );
});
afterAll(async () => {
  await app?.close();
  await home?.close();
});

test('a failed check for updates keeps the updates that were found before', async () => {
  expect(await refresh()).toBe(true);
  const found = waiting();
  expect(found).toHaveLength(3);
  home.cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
  expect(await refresh()).toBe(false);
  expect(waiting()).toEqual(found);
  home.cloud.faults.clear();
});

test('an automatic check for updates keeps the user’s selection', async () => {
  const devices = app.getDeviceList(app.store.getState());
  queue.setState({ lastRefresh: undefined, queue: {} });
  await queue.getState().refreshOnce(devices);
  const { deviceId } = lamp();
  queue.getState().toggleQueueItemSelection(deviceId);
  await queue.getState().refreshOnce(devices);
  expect(queue.getState().getQueueItem(deviceId)).toMatchObject({ isSelected: true });
  queue.getState().toggleQueueItemSelection(deviceId);
});

test('opening the updates also checks a device that was added since, and keeps the selection', async () => {
  const { deviceId } = lamp();
  queue.getState().toggleQueueItemSelection(deviceId);
  const { record } = await home.addDevice({ ...lamp().record, name: 'Third' });
  const devices = () => app.getDeviceList(app.store.getState());
  await vi.waitFor(() => expect(devices().map(({ name }) => name)).toContain('Third'), 10_000);
  await queue.getState().refreshOnce(devices());
  expect(waiting()).toContain(record.localDeviceId);
  expect(queue.getState().getQueueItem(deviceId)).toMatchObject({ isSelected: true });
  queue.getState().toggleQueueItemSelection(deviceId);
  queue.getState().deleteQueueItem(record.localDeviceId);
});

test('two lamps of one model are updated one after the other, with a single download of the image', async () => {
  const twin = home.device('Twin');
  const { announceUpdates } = await import('#/firmware/updates/announceUpdates');
  const stopAnnouncing = announceUpdates();
  for (const { deviceId } of [lamp(), twin]) queue.getState().toggleQueueItemSelection(deviceId);
  await runUpdates();
  // The second lamp is still listed for a moment after its update. The next run has to skip it.
  queue.getState().deleteQueueItem(home.device('Robot vacuum').deviceId);
  expect(waiting()).toEqual([twin.deviceId]);
  await runUpdates();
  const commands = [lamp(), twin].flatMap(({ journal }) => journal.list('fw_update'));
  expect(commands).toHaveLength(2);
  for (const { body } of commands) expect(body).toMatchObject({ url: expect.stringContaining(':49159/') });
  const [first, second] = commands.map(({ at }) => at).sort((one, other) => one - other);
  // Writing the image takes a device 2 s. The app waits for 10 s only after a failure.
  expect(second! - first!).toBeLessThan(10_000);
  expect(home.cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/'))).toHaveLength(1);
  for (const { deviceId } of [lamp(), twin])
    expect(record(deviceId)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.1.1.312' });
  await vi.waitFor(() => expect(waiting()).toEqual([]));
  expect(announce.mock.calls.flat().sort()).toEqual([
    'Bedside lamp: Update installed',
    'Twin: Update installed',
  ]);
  stopAnnouncing();
  // If the cloud had the old versions, other phones would offer the same update again.
  const versions = () =>
    home.cloud.data.value.accounts[0]!.settings.devices.filter(({ localDeviceId }) =>
      [lamp(), twin].some(({ deviceId }) => deviceId === localDeviceId),
    ).map(({ firmwareVersion }) => firmwareVersion);
  await vi.waitFor(() => expect(versions()).toEqual(['V1.1.1.312', 'V1.1.1.312']), 10_000);
});

test('an update that reports no result in time counts as failed', async () => {
  const { deviceId: localDeviceId } = lamp();
  const { settleAtDeadline } = await import('#/firmware/engine/settleUpdate');
  const { updateUtils } = await import('#/firmware/updateUtils');
  for (const updateTarget of ['mcu', '', 'w600', 'esp'] as const) {
    const update = { updateState: 'INSTALLING' as const, firmwareUpdateTargetVersion: 'V9', updateTarget };
    updateUtils.updateDevice({ localDeviceId, ...update, firmwareUpdateRunningUntil: 1 });
    await settleAtDeadline(record(localDeviceId), updateUtils);
    expect(record(localDeviceId)).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1.1.1.312' });
  }
});

test.each([
  ['V9', 'INSTALLED'],
  ['V10', 'ERROR'],
])('if a device still runs V9, an update to %s counts as %s', async (target, updateState) => {
  const { settleByReport } = await import('#/firmware/engine/settleUpdate');
  const { updateUtils } = await import('#/firmware/updateUtils');
  const { deviceId: localDeviceId } = lamp();
  const { firmwareVersion } = record(localDeviceId);
  updateUtils.updateDevice({
    localDeviceId,
    firmwareVersion: 'V9',
    updateState: 'INSTALLING',
    firmwareUpdateTargetVersion: target,
  });
  settleByReport({ eventSource: 2, device: record(localDeviceId), data: { fwVersion: 'V9' }, updateUtils });
  expect(record(localDeviceId)).toMatchObject({ updateState });
  updateUtils.updateDevice({ localDeviceId, firmwareVersion });
});

test('the file server stops at logout', async () => {
  const ping = () => fetch(`http://${app.phone.address}:49159/ping.json`);
  expect((await ping()).status).toBe(403);
  app.store.dispatch(app.accountActions.logout());
  await vi.waitFor(() => expect(ping()).rejects.toThrow());
});
