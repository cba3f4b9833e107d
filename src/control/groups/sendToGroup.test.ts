/*
 * Checks, with the app's own `sendCommand`, that one lamp's refusal neither rejects the whole
 * group command nor hides the results of the others.
 */
import { expect, it } from 'vitest';
import { sendCommand } from '../deviceOperations';
import { openTestHome } from '../testing/openTestHome';
import { sendToGroup } from './sendToGroup';

it('a command for a group fails only for lamps that refuse it', async () => {
  const home = openTestHome();
  home.addDevice('good');
  // Without any slots, this lamp has no room for the routine that the command puts there.
  home.addDevice('full', { slotCount: 0 });
  home.addDevice('away');
  home.setConnection('away', { status: 'offline' });

  const routine = { action: 'put', id: '201', commands: 's 1;' };
  const outcomes = sendToGroup(['good', 'full', 'away'], 'routine', routine, sendCommand);
  await home.untilAnswered();

  expect(await outcomes).toEqual([
    { deviceId: 'good', status: 'success' },
    { deviceId: 'full', status: 'error', error: 'No routine slots left' },
    { deviceId: 'away', status: 'success' }, // out of reach, so it got nothing that it could refuse
  ]);
});
