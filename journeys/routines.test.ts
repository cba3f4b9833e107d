import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';

// The home is in Karachi, where the clocks are 5 hours ahead of UTC all year: 6:30 is 1:30 in UTC. Devices call this time zone
// "PKT-5", because their notation says what to add to the local time to get UTC.
it.override('appOptions', { timezone: 'PKT-5' });
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Karachi' } });

it('a routine runs at its local time, even on devices whose clocks use UTC', async ({ home, phone }) => {
  const lampWithUtc = home.device('Kitchen lamp'); // of the first generation
  const lampWithLocalTime = home.device('Dining lamp');
  const vacuumWithUtc = home.device('Robot vacuum');
  await createMorningRoutine(phone); // at 6:30 every day: the lamps on at 50 %, the vacuum to its dock

  // The minute comes before the hour. Devices that use UTC get all seven days as a list, the others get `*`.
  const AT_1_30 = /^C 30 1 \* \* 0,1,2,3,4,5,6;/;
  const AT_6_30 = /^C 30 6 \* \* \*;/;
  await expect.poll(() => lampWithUtc.slots).toMatchObject([{ commands: expect.stringMatching(AT_1_30) }]);
  await expect.poll(() => vacuumWithUtc.slots).toMatchObject([{ commands: expect.stringMatching(AT_1_30) }]);
  await expect
    .poll(() => lampWithLocalTime.slots)
    .toMatchObject([{ commands: expect.stringMatching(AT_6_30) }]);

  advanceToNext(home, '06:29+05:00');
  for (const lamp of [lampWithUtc, lampWithLocalTime])
    lamp.change({ status: 'off', brightness: { percentage: 10 } });
  vacuumWithUtc.change({ cleaning: 'on' });
  home.clock.advance(60_000);

  const RETURN_TO_DOCK = 9;
  expect(lampWithUtc.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(lampWithLocalTime.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(vacuumWithUtc.state).toMatchObject({ cleaning: 'off', workingmode: RETURN_TO_DOCK });
});

it('a lamp can’t have two routines at the same time, but can have them a minute apart', async ({ phone }) => {
  await createMorningRoutine(phone); // at 6:30, also for the dining lamp
  await phone.press('Add');
  await phone.press('Create routine');
  await phone.textbox().fill('Breakfast');
  await phone.press('Monday');
  await chooseTime(phone, /^Time/, '06', '30');
  await addTask(phone, ['Dining lamp']);

  await phone.press('Save routine');
  await phone.expectText(/^Only 1 routine task can be assigned/); // "… to the same device … in the same time period"
  await phone.press('OK');
  expect(await phone.textbox().inputValue()).toBe('Breakfast'); // the form keeps what was entered

  await chooseTime(phone, /^Time/, '06', '31');
  await phone.press('Save routine');
  await phone.expectText('Mo 06:31');
});

/** Creates a routine for the kitchen lamp, the dining lamp and the vacuum, every day at 6:30. */
async function createMorningRoutine(phone: OpenPhone) {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Create routine');
  await phone.textbox().fill('Morning');
  for (const day of ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'])
    await phone.press(day);
  await chooseTime(phone, /^Time/, '06', '30');
  await addTask(phone, ['Kitchen lamp', 'Dining lamp']);
  await addTask(phone, ['Robot vacuum'], async () => {
    await phone.switch('Start').click();
    await phone.switch('Dock').click();
  });
  await phone.expectText('Dock: on');
  await phone.press('Save routine');
  await phone.expectText('Every day 06:30');
}

/** Advances the home's clock to the next time of day such as "06:29+05:00", which is 1:29 in UTC. */
function advanceToNext({ clock }: Home, time: string) {
  const DAY = 24 * 3_600_000;
  const timeOfDay = Date.parse(`1970-01-02T${time}`);
  clock.advance((timeOfDay - (clock.now() % DAY) + DAY) % DAY);
}
