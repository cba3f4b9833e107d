import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime, createLampTask } from './schedules.ts';

// A timer switches lamps on after a while, here after a minute. The lamps store it, and run it without the app.

const MINUTE = 60_000;

describe('a timer', () => {
  it('can be created, started and stopped on two lamps', async ({ home, phone }) => {
    await phone.tab('Automation Service').click();
    await phone.tab('Routine').click();
    await phone.press('Add');
    await phone.press('Create timer');
    await phone.textbox().fill('Eggs');
    await chooseTime(phone, /^Duration/, '00', '01');
    await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
    await phone.press('Save timer');

    await phone.press('Start');
    await expectRunning(home.device('Sofa lamp'));
    await expectRunning(home.device('Bedside lamp'));

    await phone.press('Stop');
    await expectNotRunning(home.device('Sofa lamp'));
    await expectNotRunning(home.device('Bedside lamp'));
  });

  it('does not start if one of its lamps refuses it', async ({ home, openPhone }) => {
    storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp', 'Bedside lamp'] });
    const phone = await openPhone();
    await phone.tab('Automation Service').click();
    await phone.tab('Timer').click();
    home.device('Sofa lamp').atHome.faults.add({ what: 'routine', status: 500 });

    await phone.press('Start');

    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();
    await expectNotRunning(home.device('Sofa lamp'));
    await expectNotRunning(home.device('Bedside lamp'));
  });
});

/** Stores a timer of one minute in the cloud, as if another phone had created it. */
function storeTimer({ cloud, device }: Home, { name, lamps }: { name: string; lamps: string[] }) {
  const tasks = [createLampTask(lamps.map(device))];
  cloud.data.change(() => cloud.storedAccount.settings.timers.push({ id: 1, name, duration: MINUTE, tasks }));
}

/** Waits until the first timer, which has the id 1, is running on the lamp. The lamp stores the timer during this time. */
const expectRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]);

const expectNotRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toEqual([]);
