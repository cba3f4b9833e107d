import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import type { UpdateInfo } from '../engine/updateInfo';
import { EspOrW600UpdateStateInfo } from './UpdateStateInfo';

test('a failed update does not mark the next version as failed', async () => {
  const device = {
    localDeviceId: 'a',
    firmwareVersion: 'V1',
    updateTarget: '',
    updateState: UpdateState.Error,
    firmwareUpdateFailTimestamp: 1,
    firmwareUpdateTriedVersion: 'V2',
  } as DeviceRecord;
  const offer = (firmwareVersion: string) =>
    ({ updateTarget: 'esp', latestFwSummary: { firmwareVersion } }) as UpdateInfo;
  renderInKit(
    ['V2', 'V3'].map((version) => (
      <EspOrW600UpdateStateInfo key={version} device={device} update={offer(version)} />
    )),
  );
  await expect.element(page.getByText('V2 Update failed')).toBeVisible();
  await expect.element(page.getByText('V3 available')).toBeVisible();
});
