import { beforeAll, expect, it, vi } from 'vitest';
import { type DeviceUpdate, deviceActions, type UpdateTarget } from '#/devices/devicesSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

// At the end of an update, the lamp restarts and reports its version. This shows the app whether the update has worked.

const OLD = 'V1.1.1.310';
const NEW = 'V1.1.1.312';

let app: Phone;
let lamp: SimulatedDevice;

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices();
  lamp = home.device('Bedside lamp'); // runs the old version
  await app.untilRoute(lamp, 'local');
});

const getRecord = () => app.getState().devices[lamp.deviceId]!;

/** Changes the lamp's record as the app does at the beginning of an update. */
function startUpdate(update: Omit<DeviceUpdate, 'localDeviceId'>): void {
  const installing = { updateState: 'INSTALLING', firmwareVersion: OLD } as const;
  app.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.deviceId, ...installing, ...update }));
}

it.each<[string, UpdateTarget | '']>([
  ['a newer main chip', 'esp'],
  ['an older main chip', 'w600'],
  ['a second chip', 'mcu'],
  ['an unknown chip', ''],
])('an update of %s has failed if the lamp reports no new version before the deadline', async (_, chip) => {
  startUpdate({
    updateTarget: chip,
    firmwareUpdateTargetVersion: NEW,
    firmwareUpdateRunningUntil: Date.now(),
  });

  // The app checks every second whether a deadline has passed.
  const failed = { updateState: 'ERROR', firmwareVersion: OLD };
  await vi.waitFor(() => expect(getRecord()).toMatchObject(failed));
});

it.each([
  ['has worked if the lamp reports the new version', { to: NEW, reported: NEW, state: 'INSTALLED' }],
  ['has failed if the lamp still reports the old version', { to: NEW, reported: OLD, state: 'ERROR' }],
  // Admins can choose any version, even the one that the lamp already has.
  ['to the same version has worked if it is reported', { to: OLD, reported: OLD, state: 'INSTALLED' }],
])('an update %s', async (_, { to, reported, state }) => {
  startUpdate({ updateTarget: 'esp', firmwareUpdateTargetVersion: to, firmwareUpdateRunningUntil: 0 }); // no deadline

  await lampReports(reported);

  expect(getRecord()).toMatchObject({ updateState: state, firmwareVersion: reported });
});

async function lampReports(fwVersion: string): Promise<void> {
  const { FWUpdateEvent, reportFirmware } = await app.load(
    () => import('#/communication/clients/firmwareReports'),
  );
  const { updateUtils } = await app.load(() => import('#/firmware/updateUtils'));
  const report = { eventSource: FWUpdateEvent.WEB_SOCKET, device: getRecord(), data: { fwVersion } };
  await reportFirmware({ ...report, updateUtils });
}
