import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import type { UpdateInfo } from '../engine/updateInfo';
import { EspOrW600UpdateStateInfo } from './UpdateStateInfo';

const lampWithFailedUpdate = createColourLamp('lamp', {
  firmwareVersion: 'V1',
  updateState: 'ERROR',
  firmwareUpdateFailTimestamp: 1,
  firmwareUpdateTriedVersion: 'V2',
});

it('marks the version whose update has failed', async () => {
  renderInKit(<EspOrW600UpdateStateInfo device={lampWithFailedUpdate} update={createUpdate('V2')} />);
  await expect.element(page.getByText('V2 Update failed')).toBeVisible();
});

it('does not mark the next version as failed', async () => {
  renderInKit(<EspOrW600UpdateStateInfo device={lampWithFailedUpdate} update={createUpdate('V3')} />);
  await expect.element(page.getByText('V3 available')).toBeVisible();
});

function createUpdate(firmwareVersion: string) {
  return { updateTarget: 'esp', latestFwSummary: { firmwareVersion } } as UpdateInfo;
}
