import { beforeEach, expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * An update has ended when the lamp connects again. The firmware version that it reports then says whether the update
 * has succeeded. Versions are compared without regard to case, because lamps and the cloud write "V" or "v".
 */

const { updateDevice } = deviceActions;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  // An update from V1.0.2 has begun.
  lamp = home.addDevice('lamp', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });
});

/** Connects the lamp, which then reports this version. */
async function connectLamp(version: string): Promise<void> {
  lamp.firmwareVersion = version;
  await home.startAndConnect();
}

const shownMessages = () => home.toasts.map(({ text2 }) => text2);

it('an update has succeeded if the lamp reports a new version', async () => {
  await connectLamp('V1.0.3');

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.3' });
  expect(shownMessages()).toEqual(['V1.0.3 Update installed']);
});

it('an update has succeeded even if another phone has already stored the new version', async () => {
  const versions = { firmwareVersion: 'V1.0.4', firmwareUpdateTargetVersion: 'v1.0.4' };
  home.store.dispatch(updateDevice({ localDeviceId: 'lamp', ...versions }));
  await connectLamp('V1.0.4');

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.4' });
  expect(shownMessages()).toEqual(['V1.0.4 Update installed']);
});

it('an update has failed if the lamp still reports the old version', async () => {
  await connectLamp('v1.0.2');

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1.0.2' });
  expect(shownMessages()).toEqual(['Update failed']);
});

it('nothing happens if there was no update and the version is the same', async () => {
  home.store.dispatch(updateDevice({ localDeviceId: 'lamp', updateState: undefined }));
  await connectLamp('v1.0.2');

  expect(home.recordOf(lamp)?.firmwareVersion).toBe('V1.0.2'); // still with a capital V
  expect(shownMessages()).toEqual([]);
});

it('the firmware service receives the old version and the new one, so that it can compare them', async () => {
  const reports: FirmwareReport[] = [];
  handleFirmwareReports((report) => reports.push(report));

  await connectLamp('V1.0.3');

  expect(reports).toEqual([
    {
      eventSource: FWUpdateEvent.Local_TCP,
      device: expect.objectContaining({ firmwareVersion: 'V1.0.2' }),
      data: { fwVersion: 'V1.0.3' },
      updateUtils: expect.anything(),
    },
  ]);
});
