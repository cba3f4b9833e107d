import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';

// The tests use a timer that switches on the sofa lamp and the bedside lamp after a minute. The lamps count down themselves:
// the app stores the timer on them when it starts, and deletes it there when it is stopped.

const MINUTE = 60_000;

it('a new timer appears among the timers, where it can be started and stopped', async ({ home, phone }) => {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine'); // a new timer can also be created from here, and the app then shows the timers
  await phone.press('Add');
  await phone.press('Create timer');
  await phone.textbox().fill('Eggs');
  await chooseTime(phone, /^Duration/, '00', '01'); // a minute
  await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
  await phone.press('Save timer');

  await phone.press('Start');
  await expectRunning(home);

  await phone.press('Stop');
  await expectStopped(home);
});

describe('a timer for two lamps', () => {
  it('starts on neither if one of them refuses it', async ({ home, openPhone }) => {
    storeTimer(home);
    const phone = await openPhone();
    await openTimers(phone);
    const [sofaLamp, bedsideLamp] = [home.device('Sofa lamp'), home.device('Bedside lamp')];
    for (const lamp of [sofaLamp, bedsideLamp]) lamp.change({ status: 'off' });

    sofaLamp.atHome.faults.add({ what: 'routine', status: 500 });
    await phone.press('Start');
    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();

    sofaLamp.atHome.faults.clear(); // so that the app can delete the timer there
    await expectStopped(home);
    home.clock.advance(2 * MINUTE);
    expect(sofaLamp.state.status).toBe('off');
    expect(bedsideLamp.state.status).toBe('off');
  });

  it('can’t be started while the lamps are disconnected', async ({ home, openPhone }) => {
    storeTimer(home);
    const phone = await openPhone();
    await openTimers(phone);
    await home.device('Sofa lamp').unplug();
    await home.device('Bedside lamp').unplug();

    await phone.press('Start');

    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();
  });

  it('keeps running if another phone, whose form was open before the start, renames it', async ({
    home,
    openPhone,
  }) => {
    storeTimer(home);
    const [renamingPhone, startingPhone] = await Promise.all([openPhone(), openPhone()]);
    await openTimers(renamingPhone);
    await openTimers(startingPhone);

    await renamingPhone.press('Eggs');
    await renamingPhone.textbox().fill('Soft eggs');
    await startingPhone.press('Start');
    await startingPhone.button('Stop').waitFor();
    await expectRunning(home);
    await renamingPhone.press('Save timer');

    await startingPhone.button('Soft eggs').waitFor();
    await expectRunning(home);

    await renamingPhone.press('Stop'); // the renaming phone also shows the timer as running by now
    await expectStopped(home);
  });

  it('can be started again once it has ended', async ({ home, openPhone }) => {
    storeTimer(home);
    const phone = await openPhone();
    await phone.page.clock.install(); // so that the phone's clock can be advanced
    await phone.page.reload();
    await openTimers(phone);
    await phone.press('Start');
    await expectRunning(home);
    await phone.button('Stop').waitFor();

    // The lamps end the timer by the home's clock, and the phone shows its end by its own.
    home.clock.advance(MINUTE);
    await phone.page.clock.fastForward(MINUTE);
    await phone.press('Start');

    await phone.expectText(/^([1-4]\d|5[0-6]) sec\.$/); // 10 to 56 seconds are left, so it counts down again
    await phone.press('Stop');
    await phone.button('Start').waitFor();
    await expectStopped(home);
  });
});

async function openTimers(phone: OpenPhone) {
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');
}

/** Stores the timer in the cloud, as if another phone had created it. */
function storeTimer({ cloud, device }: Home) {
  const devices = [device('Sofa lamp').deviceId, device('Bedside lamp').deviceId];
  const lampTask = { power: true, brightness: 50, sceneId: 0 };
  const tasks = [{ name: '', devices, rooms: [], groups: [], lampTask }];
  cloud.data.change(() =>
    cloud.storedAccount.settings.timers.push({ id: 1, name: 'Eggs', duration: MINUTE, tasks }),
  );
}

async function expectRunning(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toMatchObject([{ id: 1 }]);
  await expect.poll(() => home.device('Bedside lamp').slots).toMatchObject([{ id: 1 }]);
}

async function expectStopped(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toEqual([]);
  await expect.poll(() => home.device('Bedside lamp').slots).toEqual([]);
}
