import { afterEach, beforeEach, expect, it } from 'vitest';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * An update has ended when the lamp connects again. The firmware version that it reports then says whether the update
 * has succeeded. Versions are compared without regard to case, because lamps and the cloud write "V" or "v".
 */

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

/** Connects the lamp, which reports its version. `knownBefore` is what the app has stored about it until then. */
async function connectLamp(reportedVersion: string, knownBefore: Partial<DeviceRecord>): Promise<void> {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, ...knownBefore }));
  lamp.firmwareVersion = reportedVersion;
  await home.startAndConnect();
}

const shownMessages = () => home.toasts.map(({ text2 }) => text2);

it('an update has succeeded if the lamp reports a new version', async () => {
  await connectLamp('V1.0.3', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.3' });
  expect(shownMessages()).toEqual(['V1.0.3 Update installed']);
});

it('an update has succeeded even if another phone has already stored the new version', async () => {
  await connectLamp('V1.0.4', {
    updateState: 'INSTALLING',
    firmwareVersion: 'V1.0.4',
    firmwareUpdateTargetVersion: 'v1.0.4',
  });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.4' });
  expect(shownMessages()).toEqual(['V1.0.4 Update installed']);
});

it('an update has failed if the lamp still reports the old version', async () => {
  await connectLamp('v1.0.2', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1.0.2' });
  expect(shownMessages()).toEqual(['Update failed']);
});

it('nothing is stored or shown if there was no update and the version is the same', async () => {
  await connectLamp('v1.0.2', { firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ firmwareVersion: 'V1.0.2' }); // still with a capital V
  expect(shownMessages()).toEqual([]);
});

it('the firmware service receives the old version and the new one, so that it can compare them', async () => {
  const reports: FirmwareReport[] = [];
  handleFirmwareReports((report) => reports.push(report));

  await connectLamp('V1.0.3', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(reports).toHaveLength(1);
  const { eventSource, device, data } = reports[0]!;
  expect(eventSource).toBe(FWUpdateEvent.Local_TCP);
  expect(device.firmwareVersion).toBe('V1.0.2');
  expect(data).toEqual({ fwVersion: 'V1.0.3' });
});
