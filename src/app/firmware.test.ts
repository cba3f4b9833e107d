import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DeviceRecord, UpdateTarget } from '#/devices/devicesSlice';
import { openUpdates } from '#/firmware/testing/openUpdates';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

/** The cloud offers the new version to the "Bedside lamp", and to all lamps of the same model. */
const OLD_VERSION = 'V1.1.1.310';
const NEW_VERSION = 'V1.1.1.312';

let home: TestHome;
let app: AppAtHome;
let updates: Awaited<ReturnType<typeof openUpdates>>;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home, { trusted: home.cloud.certificate });
  updates = await openUpdates(() => app.getDeviceList(app.store.getState()));
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const getRecord = ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId]!;

/** Adds a lamp with the old version to the home, and waits until the app controls it. */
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
    updates.reset();
    await updates.open();
    updates.toggleSelection(vacuum);
    expect(updates.isSelected(vacuum)).toBe(true);
  });

  it('contains only devices for which the cloud has another version', async () => {
    expect(await updates.checkAgain()).toBe(true);

    expect(updates.has(home.device('Bedside lamp'))).toBe(true);
    expect(updates.has(home.device('Kitchen lamp'))).toBe(false); // runs the newest version of its model
  });

  it('keeps the user’s selection if it is opened again', async () => {
    await updates.open();

    expect(updates.isSelected(vacuum)).toBe(true);
  });

  it('keeps the user’s selection when it adds a new device', async () => {
    const newLamp = await addOutdatedLamp('New lamp');

    await updates.open();

    expect(updates.has(newLamp)).toBe(true);
    expect(updates.isSelected(vacuum)).toBe(true);
  });

  it('stays as it was if a check fails', async () => {
    const before = updates.getOffers();
    home.cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
    onTestFinished(() => home.cloud.faults.clear());

    expect(await updates.checkAgain()).toBe(false);

    expect(updates.getOffers()).toEqual(before);
  });
});

describe('after an update of two lamps of the same model', () => {
  let left: SimulatedDevice;
  let right: SimulatedDevice;
  let offers: ReturnType<typeof updates.getOffers>;

  beforeAll(async () => {
    left = await addOutdatedLamp('Left lamp');
    right = await addOutdatedLamp('Right lamp');
    await updates.checkAgain();
    updates.selectOnly([left, right]);
    offers = updates.getOffers();
    const stopAnnouncing = updates.announceUpdates();

    await updates.install();

    return stopAnnouncing;
  });

  it('both run the new version', async () => {
    for (const lamp of [left, right])
      await vi.waitFor(() =>
        expect(getRecord(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: NEW_VERSION }),
      );
  });

  it('screen readers have announced both results', async () => {
    await vi.waitFor(() =>
      expect(announce.mock.calls).toEqual([
        ['Left lamp: Update installed'],
        ['Right lamp: Update installed'],
      ]),
    );
  });

  it('the cloud knows both new versions, or other phones would offer the update again', async () => {
    const getVersionInCloud = ({ deviceId }: SimulatedDevice) =>
      home.cloud.storedAccount.settings.devices.find(({ localDeviceId }) => localDeviceId === deviceId)
        ?.firmwareVersion;

    for (const lamp of [left, right])
      await vi.waitFor(() => expect(getVersionInCloud(lamp)).toBe(NEW_VERSION));
  });

  it('neither is listed any more', async () => {
    for (const lamp of [left, right]) await vi.waitFor(() => expect(updates.has(lamp)).toBe(false));
  });

  it('the phone has downloaded the image only once, and passed it on to both', () => {
    const downloads = home.cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/'));
    expect(downloads).toHaveLength(1);

    const fromPhone = { url: expect.stringContaining(`//${app.phone.address}:49159/`) };
    for (const { journal } of [left, right])
      expect(journal.list('fw_update')).toEqual([
        expect.objectContaining({ body: expect.objectContaining(fromPhone) }),
      ]);
  });

  it('the right lamp has been updated after the left one, without a long pause', () => {
    const getStart = ({ journal }: SimulatedDevice) => journal.list('fw_update')[0]!.at;

    expect(getStart(right) - getStart(left)).toBeGreaterThan(1000); // a lamp needs two seconds to store the image
    expect(getStart(right) - getStart(left)).toBeLessThan(10_000); // the app's pause after a failure
  });

  it('the next run skips both, even if they are still listed', async () => {
    updates.setOffers(offers);
    onTestFinished(() => updates.setOffers({}));

    await updates.install();

    for (const { journal } of [left, right]) expect(journal.list('fw_update')).toHaveLength(1);
  });
});

describe('a running update', () => {
  let lamp: SimulatedDevice;

  beforeEach(() => {
    lamp = home.device('Bedside lamp');
  });

  const setRecord = (fields: Partial<DeviceRecord>) =>
    app.store.dispatch(app.deviceActions.updateDevice({ localDeviceId: lamp.deviceId, ...fields }));

  it.each<[string, UpdateTarget | '']>([
    ['a newer main chip', 'esp'],
    ['an older main chip', 'w600'],
    ['a second chip', 'mcu'],
    ['an unknown chip', ''],
  ])('of %s has failed if the device still runs the old version at the deadline', async (_, updateTarget) => {
    const LONG_AGO = 1;
    setRecord({
      updateState: 'INSTALLING',
      updateTarget,
      firmwareUpdateTargetVersion: NEW_VERSION,
      firmwareUpdateRunningUntil: LONG_AGO,
    });

    await vi.waitFor(() =>
      expect(getRecord(lamp)).toMatchObject({ updateState: 'ERROR', firmwareVersion: OLD_VERSION }),
    );
  });

  it.each([
    [
      'has worked if the device reports the new version',
      { target: 'V2', reported: 'V2', result: 'INSTALLED' },
    ],
    ['has failed if the device reports the old version', { target: 'V2', reported: 'V1', result: 'ERROR' }],
    [
      'has worked if the same version was to be installed again',
      { target: 'V1', reported: 'V1', result: 'INSTALLED' },
    ],
  ])('%s', async (_, { target, reported, result }) => {
    onTestFinished(() => void setRecord({ firmwareVersion: OLD_VERSION }));
    setRecord({ updateState: 'INSTALLING', firmwareVersion: 'V1', firmwareUpdateTargetVersion: target });

    await updates.reportVersion(getRecord(lamp), reported);

    expect(getRecord(lamp)).toMatchObject({ updateState: result, firmwareVersion: reported });
  });
});

it('the phone only shares files with devices while a user is logged in', async () => {
  const requestFile = () => fetch(`http://${app.phone.address}:49159/ping.json`);
  expect((await requestFile()).status).toBe(403); // the server is running, and wants a token

  app.store.dispatch(app.accountActions.logout());
  onTestFinished(() => app.logIn(home.cloud.demoAccount));

  await vi.waitFor(() => expect(requestFile()).rejects.toThrow());
});
