import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

// The tests use a timer that switches on the sofa lamp and the bedside lamp after a minute. The lamps count down themselves:
// the app stores the timer on them when it starts, and deletes it there when it is stopped.

const MINUTE = 60_000;

it('a timer that is created among the routines can be started and stopped', async ({ home, phone }) => {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Add');
  await phone.press('Create timer');
  await phone.textbox().fill('Eggs');
  await chooseTime(phone, /^Duration/, '00', '01'); // a minute
  await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
  await phone.press('Save timer'); // the app now shows the timers

  await phone.press('Start');
  await expectStoredOnLamps(home);

  await phone.press('Stop');
  await expectDeletedFromLamps(home);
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

    sofaLamp.atHome.faults.clear(); // so that the lamp accepts the app's command to delete the timer
    await expectDeletedFromLamps(home);
    home.clock.advance(2 * MINUTE); // a running timer would have switched the lamps on by then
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

  it('keeps running if it is renamed in a form that was opened before the start', async ({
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
    await expectStoredOnLamps(home);
    await renamingPhone.press('Save timer');

    await startingPhone.button('Soft eggs').waitFor();
    await expectStoredOnLamps(home);

    await renamingPhone.press('Stop'); // the renaming phone also shows the timer as running by now
    await expectDeletedFromLamps(home);
  });

  it('can be started again once it has ended', async ({ home, openPhone }) => {
    storeTimer(home);
    const phone = await openPhone();
    await phone.page.clock.install(); // so that the phone's clock can be advanced
    await phone.page.reload();
    await openTimers(phone);
    await phone.press('Start');
    await expectStoredOnLamps(home);
    await phone.button('Stop').waitFor();

    await letTimerEnd(home, phone);
    await phone.press('Start');

    await expectMovingCountdown(phone);
    await phone.press('Stop');
    await phone.button('Start').waitFor();
    await expectDeletedFromLamps(home);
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

/** Lets a minute pass for the lamps and for the phone. */
async function letTimerEnd(home: Home, phone: OpenPhone) {
  home.clock.advance(MINUTE);
  await phone.page.clock.fastForward(MINUTE);
}

/** Waits until the countdown, which starts at 60 seconds, shows 56 seconds or less. */
async function expectMovingCountdown(phone: OpenPhone) {
  await phone.expectText(/^(5[0-6]|[1-4]\d) sec\.$/);
}

async function expectStoredOnLamps(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toMatchObject([{ id: 1 }]);
  await expect.poll(() => home.device('Bedside lamp').slots).toMatchObject([{ id: 1 }]);
}

async function expectDeletedFromLamps(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toEqual([]);
  await expect.poll(() => home.device('Bedside lamp').slots).toEqual([]);
}
