import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';

const MINUTE = 60_000;

/** The remaining time of a timer that has run for a few of its 60 seconds, and still has some left. */
const COUNTING_DOWN = /^([1-4]\d|5[0-6]) sec\.$/;

describe('a timer for two lamps', () => {
  it('starts on neither if one of them refuses it', async ({ home, phone }) => {
    const { sofaLamp, bedsideLamp } = lampsOf(home);
    await createEggTimer(phone);
    for (const lamp of [sofaLamp, bedsideLamp]) lamp.change({ status: 'off' });

    sofaLamp.atHome.faults.add({ what: 'routine', status: 500 });
    await phone.press('Start');
    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();

    sofaLamp.atHome.faults.clear();
    await expectStopped(home);
    home.clock.advance(2 * MINUTE);
    expect(sofaLamp.state.status).toBe('off');
    expect(bedsideLamp.state.status).toBe('off');
  });

  it('can’t be started while the lamps are disconnected', async ({ home, phone }) => {
    const { sofaLamp, bedsideLamp } = lampsOf(home);
    await createEggTimer(phone);
    for (const lamp of [sofaLamp, bedsideLamp]) await lamp.unplug();

    await phone.press('Start');

    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();
  });

  it('keeps running when another phone saves an edit that was begun before the start', async ({
    home,
    phone,
    otherPhone,
  }) => {
    await createEggTimer(phone);
    await openTimers(otherPhone);

    await phone.press('Eggs');
    await phone.textbox().fill('Soft eggs');
    await otherPhone.press('Start');
    await otherPhone.button('Stop').waitFor();
    await expectRunning(home);
    await phone.press('Save timer');
    await otherPhone.button('Soft eggs').waitFor();
    await expectRunning(home);

    await phone.press('Stop');
    await expectStopped(home);
  });

  it('can be started again once it has ended', async ({ home, phone }) => {
    await phone.page.clock.install(); // so that the phone's clock can be advanced
    await phone.page.reload();
    await createEggTimer(phone);
    await phone.press('Start');
    await expectRunning(home);
    await phone.button('Stop').waitFor();

    home.clock.advance(MINUTE);
    await phone.page.clock.fastForward(MINUTE);
    await phone.press('Start');

    await phone.expectText(COUNTING_DOWN);
    await phone.press('Stop');
    await phone.button('Start').waitFor();
    await expectStopped(home);
  });
});

const lampsOf = (home: Home) => ({
  sofaLamp: home.device('Sofa lamp'),
  bedsideLamp: home.device('Bedside lamp'),
});

async function openTimers(phone: OpenPhone) {
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');
}

/** Creates a timer that switches both lamps on after a minute. It appears on the timers page, which opens automatically. */
async function createEggTimer(phone: OpenPhone) {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Add');
  await phone.press('Create timer');
  await phone.textbox().fill('Eggs');
  await chooseTime(phone, /^Duration/, '00', '01');
  await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
  await phone.press('Save timer');
  await phone.button('Eggs').waitFor();
}

/** Waits until both lamps have stored the timer, which has the id 1. */
async function expectRunning(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toMatchObject([{ id: 1 }]);
  await expect.poll(() => home.device('Bedside lamp').slots).toMatchObject([{ id: 1 }]);
}

async function expectStopped(home: Home) {
  await expect.poll(() => home.device('Sofa lamp').slots).toEqual([]);
  await expect.poll(() => home.device('Bedside lamp').slots).toEqual([]);
}
