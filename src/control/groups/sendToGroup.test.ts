import { expect, it, onTestFinished } from 'vitest';
import { sendCommand } from '../deviceOperations';
import { openTestHome } from '../testing/openTestHome';
import { sendToGroup } from './sendToGroup';

it('returns the outcome for each member, and counts those out of reach as a success', async () => {
  const home = openTestHome();
  onTestFinished(() => home.close());
  home.addDevice('good');
  home.addDevice('full', { slotCount: 0 });
  home.connect(home.addDevice('away'), { status: 'offline' });

  const routine = { action: 'put', id: '201', commands: 's 1;' };
  const outcomes = sendToGroup(['good', 'full', 'away'], 'routine', routine, sendCommand);
  await home.untilAnswered();

  expect(await outcomes).toEqual([
    { deviceId: 'good', status: 'success' },
    { deviceId: 'full', status: 'error', error: 'No routine slots left' },
    { deviceId: 'away', status: 'success' },
  ]);
});
