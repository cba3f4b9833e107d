import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { UpdateTarget } from '#/devices/devicesSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { type AppWithUpdates, startAppWithUpdates } from './testing/startAppWithUpdates';

// At the end of an update, the lamp restarts and reports its version. This shows the app whether the update has worked.

let phone: AppWithUpdates;
let lamp: SimulatedDevice;
beforeAll(async () => {
  phone = await startAppWithUpdates();
  lamp = phone.home.device('Bedside lamp');
});
afterAll(() => phone.close());

it.each<[string, UpdateTarget | '']>([
  ['a newer main chip', 'esp'],
  ['an older main chip', 'w600'],
  ['a second chip', 'mcu'],
  ['an unknown chip', ''],
])('an update of %s has failed if the lamp reports no new version before the deadline', async (_, chip) => {
  startUpdate({ chip, from: 'V1.1.1.310', to: 'V1.1.1.312', deadline: Date.now() });

  // The app checks every second whether a deadline has passed.
  await vi.waitFor(() => expect(getResult()).toEqual({ state: 'ERROR', version: 'V1.1.1.310' }));
});

it('an update has worked if the lamp reports the new version', async () => {
  startUpdate({ from: 'V1', to: 'V2' });

  await lampReports('V2');

  expect(getResult()).toEqual({ state: 'INSTALLED', version: 'V2' });
});

it('an update has failed if the lamp still reports the old version', async () => {
  startUpdate({ from: 'V1', to: 'V2' });

  await lampReports('V1');

  expect(getResult()).toEqual({ state: 'ERROR', version: 'V1' });
});

// Admins can choose any version, even the one that the lamp already has.
it('an update to the same version has worked if the lamp reports that version', async () => {
  startUpdate({ from: 'V1', to: 'V1' });

  await lampReports('V1');

  expect(getResult()).toEqual({ state: 'INSTALLED', version: 'V1' });
});

interface Update {
  chip?: UpdateTarget | '';
  from: string;
  to: string;
  /** By default, the update has no deadline. */
  deadline?: number;
}

/** Changes the lamp's record as the app does at the beginning of an update. */
function startUpdate({ chip = 'esp', from, to, deadline = 0 }: Update): void {
  const { store, deviceActions } = phone.app;
  const record = {
    localDeviceId: lamp.deviceId,
    updateState: 'INSTALLING',
    updateTarget: chip,
    firmwareVersion: from,
    firmwareUpdateTargetVersion: to,
    firmwareUpdateRunningUntil: deadline,
  } as const;
  store.dispatch(deviceActions.updateDevice(record));
}

const lampReports = (version: string) => phone.updates.reportVersion(phone.getRecord(lamp), version);

function getResult() {
  const { updateState, firmwareVersion } = phone.getRecord(lamp);
  return { state: updateState, version: firmwareVersion };
}
