import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime, createLampTask } from './schedules.ts';
import type { OpenPhone } from './testedApp.ts';

// A timer switches lamps on after a while. The lamps store it, and run it without the app.

const MINUTE = 60_000;

it('a timer can be created, started and stopped on two lamps', async ({ home, phone }) => {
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

it('a timer can be started again after its end', async ({ home, openPhone }) => {
  const lamp = home.device('Sofa lamp');
  storeTimerOfOneMinute(home, [lamp]);
  const phone = await openPhone();
  await openTimers(phone);
  await phone.press('Start');
  await expectRunning(lamp);
  await phone.page.getByRole('button', { name: 'Stop', disabled: false }).waitFor(); // the phone counts down, too

  home.clock.advance(MINUTE); // for the lamp
  await phone.page.clock.setSystemTime(Date.now() + MINUTE); // for the phone
  await expectNotRunning(lamp);
  await phone.press('Start');

  await expectRunning(lamp);
});

it('a timer does not start if one of its lamps refuses it', async ({ home, openPhone }) => {
  const sofaLamp = home.device('Sofa lamp');
  const bedsideLamp = home.device('Bedside lamp');
  storeTimerOfOneMinute(home, [sofaLamp, bedsideLamp]);
  const phone = await openPhone();
  await openTimers(phone);

  sofaLamp.atHome.faults.add({ what: 'routine', status: 500 });
  await phone.press('Start');

  await phone.expectText('Saving Timer Failed');
  await phone.press('OK');
  await phone.button('Start').waitFor();
  await expectNotRunning(sofaLamp);
  await expectNotRunning(bedsideLamp);
});

/** Stores a timer in the cloud, as if another phone had created it. */
function storeTimerOfOneMinute({ cloud }: Home, lamps: SimulatedDevice[]) {
  const timer = { id: 1, name: 'Eggs', duration: MINUTE, tasks: [createLampTask(lamps)] };
  cloud.data.change(() => cloud.storedAccount.settings.timers.push(timer));
}

async function openTimers(phone: OpenPhone) {
  await phone.tab('Automation Service').click();
  await phone.tab('Timer').click();
}

/** Waits until the first timer, which has the id 1, is running on the lamp. The lamp stores the timer during this time. */
const expectRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]);

const expectNotRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toEqual([]);
