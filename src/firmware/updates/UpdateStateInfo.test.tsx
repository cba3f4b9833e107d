import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { createColourLamp } from '#/devices/testing/records';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import type { UpdateInfo } from '../engine/updateInfo';
import { EspOrW600UpdateStateInfo } from './UpdateStateInfo';

const lampWithFailedUpdate = createColourLamp('lamp', {
  firmwareVersion: 'V1',
  updateState: 'ERROR',
  firmwareUpdateFailTimestamp: 1,
  firmwareUpdateTriedVersion: 'V2',
});

it('the version whose update has failed is marked', async () => {
  showOfferedVersion('V2');

  await expect.element(page.getByText('V2 Update failed')).toBeVisible();
});

it('after a failed update, the next version isn’t marked as failed', async () => {
  showOfferedVersion('V3');

  await expect.element(page.getByText('V3 available')).toBeVisible();
});

/** Shows what the list of updates says about a version that the cloud offers for the lamp. */
function showOfferedVersion(firmwareVersion: string) {
  const update = { updateTarget: 'esp', latestFwSummary: { firmwareVersion } } as UpdateInfo;
  // "ESP" and "W600" are the two kinds of main chips.
  renderInKit(<EspOrW600UpdateStateInfo device={lampWithFailedUpdate} update={update} />);
}
