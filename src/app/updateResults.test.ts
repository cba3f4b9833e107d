import { beforeAll, expect, it, vi } from 'vitest';
import { deviceActions, type UpdateTarget } from '#/devices/devicesSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

// At the end of an update, the lamp restarts and reports its version. This shows the app whether the update has worked.

let app: Phone;
let lamp: SimulatedDevice;
beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices();
  lamp = home.device('Bedside lamp');
});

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

it.each([
  ['has worked if the lamp reports the new version', { to: 'V2', reported: 'V2', state: 'INSTALLED' }],
  ['has failed if the lamp still reports the old version', { to: 'V2', reported: 'V1', state: 'ERROR' }],
  // Admins can choose any version, even the one that the lamp already has.
  ['to the same version has worked if the lamp reports it', { to: 'V1', reported: 'V1', state: 'INSTALLED' }],
])('an update %s', async (_, { to, reported, state }) => {
  startUpdate({ from: 'V1', to });

  await lampReports(reported);

  expect(getResult()).toEqual({ state, version: reported });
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
  const record = {
    localDeviceId: lamp.deviceId,
    updateState: 'INSTALLING',
    updateTarget: chip,
    firmwareVersion: from,
    firmwareUpdateTargetVersion: to,
    firmwareUpdateRunningUntil: deadline,
  } as const;
  app.dispatch(deviceActions.updateDevice(record));
}

async function lampReports(fwVersion: string): Promise<void> {
  const { FWUpdateEvent, reportFirmware } = await import('#/communication/clients/firmwareReports');
  const { updateUtils } = await import('#/firmware/updateUtils');
  const device = app.getState().devices[lamp.deviceId]!;
  await reportFirmware({ eventSource: FWUpdateEvent.WEB_SOCKET, device, data: { fwVersion }, updateUtils });
}

function getResult() {
  const { updateState, firmwareVersion } = app.getState().devices[lamp.deviceId]!;
  return { state: updateState, version: firmwareVersion };
}
