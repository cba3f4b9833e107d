import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { advanceTo, expectRoutine } from './routinesInKarachi.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

// The home is in Karachi, where clocks are always 5 hours ahead of UTC.
it.override('appOptions', { timezone: 'PKT-5' });
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Karachi' } });

const morning = {
  switchesOn: ['Kitchen lamp', 'Dining lamp'],
  dockedVacuum: 'Robot vacuum',
};

describe('a routine for every day at 6:30', () => {
  it('is stored in the time of each device’s own clock', async ({ home, phone }) => {
    await createRoutineAt630(phone, morning);

    // This lamp's clock shows the time in Karachi.
    await expectRoutine(home.device('Dining lamp'), 'every day at 6:30');
    // The clocks of these devices show UTC, which is 5 hours less.
    await expectRoutine(home.device('Kitchen lamp'), 'every day at 1:30');
    await expectRoutine(home.device('Robot vacuum'), 'every day at 1:30');
  });

  it('switches the lamps on at 6:30', async ({ home, phone }) => {
    const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
    await createRoutineAt630(phone, morning);
    for (const lamp of lamps) await expect.poll(() => lamp.slots).toHaveLength(1); // the stored routine

    advanceTo('06:29', home);
    for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
    advanceTo('06:30', home);

    const onWithDefaultBrightness = { status: 'on', brightness: { percentage: 50 } };
    for (const lamp of lamps) expect(lamp.state).toMatchObject(onWithDefaultBrightness);
  });

  it('sends the vacuum to its dock at 6:30', async ({ home, phone }) => {
    const vacuum = home.device('Robot vacuum');
    await createRoutineAt630(phone, morning);
    await expect.poll(() => vacuum.slots).toHaveLength(1); // the stored routine

    advanceTo('06:29', home);
    vacuum.change({ cleaning: 'on' });
    advanceTo('06:30', home);

    const RETURN_TO_DOCK = 9;
    expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: RETURN_TO_DOCK });
  });
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ phone }) => {
  await createRoutineAt630(phone, morning);
  await phone.press('Add');
  await phone.press('Create routine');
  await phone.textbox().fill('Breakfast');
  await phone.press('Monday');
  await chooseTime(phone, /^Time/, '06', '30');
  await addTask(phone, ['Dining lamp']);

  await phone.press('Save routine');
  await phone.expectText(
    'Only 1 routine task can be assigned to the same device or devices in the same time period.',
  );
  await phone.press('OK');
  expect(await phone.textbox().inputValue()).toBe('Breakfast'); // the form keeps what was entered

  await chooseTime(phone, /^Time/, '06', '31');
  await phone.press('Save routine');
  await phone.expectText('Mo 06:31');
});

/** Creates the first routine, for every day at 6:30. */
async function createRoutineAt630(phone: OpenPhone, { switchesOn, dockedVacuum }: typeof morning) {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Create routine');
  await phone.textbox().fill('Morning');
  for (const day of ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'])
    await phone.press(day);
  await chooseTime(phone, /^Time/, '06', '30');
  await addTask(phone, switchesOn);
  await addTask(phone, [dockedVacuum], async () => {
    await phone.switch('Start').click(); // off, which shows the switch "Dock"
    await phone.switch('Dock').click();
  });
  await phone.expectText('Dock: on');
  await phone.press('Save routine');
  await phone.expectText('Every day 06:30');
}
