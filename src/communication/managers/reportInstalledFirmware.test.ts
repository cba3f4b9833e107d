import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

/** Connects the lamp, which then reports its firmware version. `record` is what the app knows before that. */
async function connectLamp(reportedVersion: string, record: Partial<DeviceRecord>): Promise<void> {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, ...record }));
  lamp.firmwareVersion = reportedVersion;
  await home.startAndConnect();
}

const shownToasts = () => home.toasts.map(({ text2 }) => text2);

it('completes an update if the lamp reports a new version', async () => {
  await connectLamp('V1.0.3', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.3' });
  expect(shownToasts()).toEqual(['V1.0.3 Update installed']);
});

it('completes an update even if another phone has already stored the new version', async () => {
  await connectLamp('V1.0.4', {
    updateState: 'INSTALLING',
    firmwareVersion: 'V1.0.4',
    firmwareUpdateTargetVersion: 'v1.0.4',
  });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V1.0.4' });
  expect(shownToasts()).toEqual(['V1.0.4 Update installed']);
});

it('marks an update as failed if the lamp still reports the old version', async () => {
  await connectLamp('v1.0.2', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1.0.2' });
  expect(shownToasts()).toEqual(['Update failed']);
});

it('changes nothing if no update was running and the version is known', async () => {
  await connectLamp('v1.0.2', { firmwareVersion: 'V1.0.2' });

  expect(home.recordOf(lamp)).toMatchObject({ firmwareVersion: 'V1.0.2' });
  expect(shownToasts()).toEqual([]);
});

it('passes on the lamp’s record from before the update, which listeners need to judge it', async () => {
  const onReport = vi.fn(async () => {});
  handleFirmwareReports(onReport);

  await connectLamp('V1.0.3', { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' });

  expect(onReport.mock.calls).toEqual([
    [
      expect.objectContaining({
        eventSource: FWUpdateEvent.Local_TCP,
        device: expect.objectContaining({ firmwareVersion: 'V1.0.2' }),
      }),
    ],
  ]);
});
