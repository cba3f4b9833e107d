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

  it('can be started again once it has ended', async ({ home, openPhone }) => {
    storeTimer(home);
    const phone = await openPhone();
    const { clock } = phone.page;
    await clock.install();
    await phone.page.reload();
    await phone.tab('Automation Service').click();
    await phone.tab('Timer').click();

    await phone.press('Start');
    await phone.button('Stop').waitFor();
    await expectRunning(home.device('Sofa lamp'));
    home.clock.advance(MINUTE); // the timer ends
    await clock.fastForward(MINUTE);

    await phone.press('Start');
    await phone.button('Stop').waitFor();
    home.clock.advance(10_000);
    await clock.fastForward(10_000);
    await phone.expectText(/^(50|[1-4]\d) sec\.$/); // 50 seconds are left, or fewer on a slow machine

    await phone.press('Stop');
    await phone.button('Start').waitFor();
    await expectNotRunning(home.device('Sofa lamp'));
  });
});

/** Stores a timer of one minute for the sofa lamp in the cloud, as if another phone had created it. */
function storeTimer({ cloud, device }: Home) {
  const timer = { id: 1, name: 'Eggs', duration: MINUTE, tasks: [createLampTask([device('Sofa lamp')])] };
  cloud.data.change(() => cloud.storedAccount.settings.timers.push(timer));
}

/** Waits until the first timer, which has the id 1, is running on the lamp. The lamp stores the timer during this time. */
const expectRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]);

const expectNotRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toEqual([]);
