import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

// India is five and a half hours ahead of UTC, all year. The app sends devices only the whole hours, hence "IST-5".
it.override('appOptions', { timezone: 'IST-5' });
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Kolkata' } });

it('a routine runs at its time on each device, whichever clock the device uses', async ({ home, phone }) => {
  const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
  const vacuum = home.device('Robot vacuum');
  await createMorningRoutine(phone);

  // Lamps of the first generation and the vacuum use UTC, newer lamps the home's time zone.
  await expect
    .poll(() => storedRoutines(home, 'Kitchen lamp'))
    .toEqual([expect.stringMatching(/^201 C 0 1 \* \* 0,1,2,3,4,5,6;/)]);
  await expect
    .poll(() => storedRoutines(home, 'Robot vacuum'))
    .toEqual([expect.stringMatching(/^201 C 0 1 \* \* 0,1,2,3,4,5,6;/)]);
  await expect
    .poll(() => storedRoutines(home, 'Dining lamp'))
    .toEqual([expect.stringMatching(/^201 C 30 6 \* \* \*;/)]);

  for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
  advanceToNext(home, 1 * HOUR - 1000); // a second before 6:30 in India
  vacuum.change({ cleaning: 'on' });
  home.clock.advance(2000);
  expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: 9 });

  home.clock.advance(DAY);
  for (const lamp of lamps)
    expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
});

it('a lamp can’t have a second routine at the same time, but a minute later', async ({ phone }) => {
  await createMorningRoutine(phone);
  await phone.press('Add');
  await phone.press('Create routine');
  await phone.textbox().fill('Breakfast');
  await phone.press('Monday');
  await chooseTime(phone, /^Time/, '06', '30');
  await addTask(phone, ['Dining lamp']);

  await phone.press('Save routine');
  await phone.expectText(/^Only 1 routine task can be assigned/);
  await phone.press('OK');
  expect(await phone.textbox().inputValue()).toBe('Breakfast');

  await chooseTime(phone, /^Time/, '06', '31');
  await phone.press('Save routine');
  await phone.expectText('Mo 06:31');
});

/** Creates a routine that switches two lamps on and sends the vacuum to its dock, every day at 6:30. */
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

/** Returns the id and the commands of each routine that a device has stored. */
const storedRoutines = (home: Home, device: string) =>
  home.device(device).slots.map(({ id, commands }) => `${id} ${commands}`);

/** Advances the home's clock to the next time at which it shows this time of day in UTC. */
function advanceToNext({ clock }: Home, timeOfDay: number) {
  const timeNow = clock.now() % DAY;
  clock.advance(timeOfDay > timeNow ? timeOfDay - timeNow : timeOfDay + DAY - timeNow);
}
