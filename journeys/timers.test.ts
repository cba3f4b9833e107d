import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

// A timer switches lamps on after a while. Lamps count down themselves: they store the timer while it is running.

const MINUTE = 60_000;

/** Opens the list of timers. It has a timer of a minute, which is called "Eggs". */
async function openTimers(phone: OpenPhone) {
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');
  await phone.button('Eggs').waitFor();
}

async function expectRunning(lamp: SimulatedDevice) {
  await expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]); // the first timer has the id 1
}

async function expectNotRunning(lamp: SimulatedDevice) {
  await expect.poll(() => lamp.slots).toEqual([]);
}

it('a new timer can be started and stopped on two lamps', async ({ home, phone }) => {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Add');
  await phone.press('Create timer');
  await phone.textbox().fill('Eggs');
  await chooseTime(phone, /^Duration/, '00', '01');
  await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
  await phone.press('Save timer'); // the app now shows the timers

  await phone.press('Start');
  await expectRunning(home.device('Sofa lamp'));
  await expectRunning(home.device('Bedside lamp'));

  await phone.press('Stop');
  await expectNotRunning(home.device('Sofa lamp'));
  await expectNotRunning(home.device('Bedside lamp'));
});

it('a timer starts on no lamp if one of them refuses it', async ({ home, openPhone }) => {
  storeTimer(home, ['Sofa lamp', 'Bedside lamp']);
  const phone = await openPhone();
  await openTimers(phone);
  home.device('Sofa lamp').atHome.faults.add({ what: 'routine', status: 500 });

  await phone.press('Start');

  await phone.expectText('Saving Timer Failed');
  await phone.press('OK');
  await phone.button('Start').waitFor();
  await expectNotRunning(home.device('Sofa lamp'));
  await expectNotRunning(home.device('Bedside lamp'));
});

it('a timer can’t be started while its lamp is disconnected', async ({ home, openPhone }) => {
  storeTimer(home, ['Sofa lamp']);
  const phone = await openPhone();
  await openTimers(phone);
  await home.device('Sofa lamp').unplug();

  await phone.press('Start');

  await phone.expectText('Saving Timer Failed');
  await phone.press('OK');
  await phone.button('Start').waitFor();
});

it('renaming a timer doesn’t stop it if another phone has just started it', async ({ home, openPhone }) => {
  storeTimer(home, ['Sofa lamp']);
  const [renamingPhone, startingPhone] = await Promise.all([openPhone(), openPhone()]);
  await openTimers(renamingPhone);
  await openTimers(startingPhone);
  await renamingPhone.press('Eggs'); // opens the form
  await renamingPhone.textbox().fill('Soft eggs');
  await startingPhone.press('Start');
  await startingPhone.button('Stop').waitFor();
  await expectRunning(home.device('Sofa lamp'));

  await renamingPhone.press('Save timer');

  await startingPhone.button('Soft eggs').waitFor();
  await expectRunning(home.device('Sofa lamp'));
  await renamingPhone.press('Stop'); // this phone also shows the timer as running
  await expectNotRunning(home.device('Sofa lamp'));
});

it('a timer can be started again once it has ended', async ({ home, openPhone }) => {
  storeTimer(home, ['Sofa lamp']);
  const phone = await openPhone();
  await phone.page.clock.install(); // so that the phone's clock can be advanced
  await phone.page.reload();
  await openTimers(phone);
  await phone.press('Start');
  await expectRunning(home.device('Sofa lamp'));
  await phone.button('Stop').waitFor();
  home.clock.advance(MINUTE);
  await phone.page.clock.fastForward(MINUTE);

  await phone.press('Start');

  await phone.expectText(/^(5[0-6]|[1-4]\d) sec\.$/); // the countdown has moved from 60 to 56 seconds or less
  await phone.press('Stop');
  await phone.button('Start').waitFor();
  await expectNotRunning(home.device('Sofa lamp'));
});

/** Stores the timer "Eggs" in the cloud, as if another phone had created it. */
function storeTimer({ cloud, device }: Home, lamps: string[]) {
  const devices = lamps.map((lamp) => device(lamp).deviceId);
  const lampTask = { power: true, brightness: 50, sceneId: 0 };
  const tasks = [{ name: '', devices, rooms: [], groups: [], lampTask }];
  cloud.data.change(() =>
    cloud.storedAccount.settings.timers.push({ id: 1, name: 'Eggs', duration: MINUTE, tasks }),
  );
}
