import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

// The home is in Karachi, where 6:30 is 1:30 in UTC all year.
it.override('appOptions', { timezone: 'PKT-5' }); // in the notation of devices, -5 is 5 hours ahead of UTC
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Karachi' } });

const EVERY_DAY_AT_1_30 = 'C 30 1 * * 0,1,2,3,4,5,6'; // the minute, the hour, and the days of the week
const MINUTE = 60_000;

describe('a routine for every day at 6:30', () => {
  it('is stored in the time of each lamp’s own clock', async ({ home, phone }) => {
    await createMorningRoutine(phone);

    const lampWithUtcClock = home.device('Kitchen lamp');
    const lampWithLocalClock = home.device('Dining lamp');
    await expectSchedule(lampWithUtcClock, EVERY_DAY_AT_1_30);
    await expectSchedule(lampWithLocalClock, 'C 30 6 * * *'); // every day at 6:30
  });

  it('switches lamps on at 6:30', async ({ home, phone }) => {
    const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
    await createMorningRoutine(phone);
    for (const lamp of lamps) await expect.poll(() => lamp.slots).toHaveLength(1);

    advanceToNext629(home);
    for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
    home.clock.advance(MINUTE);

    for (const lamp of lamps)
      expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  });

  it('sends the vacuum to its dock at 6:30', async ({ home, phone }) => {
    const RETURN_TO_DOCK = 9;
    const vacuum = home.device('Robot vacuum');
    await createMorningRoutine(phone);
    await expectSchedule(vacuum, EVERY_DAY_AT_1_30); // in UTC

    advanceToNext629(home);
    vacuum.change({ cleaning: 'on' });
    home.clock.advance(MINUTE);

    expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: RETURN_TO_DOCK });
  });
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ phone }) => {
  await createMorningRoutine(phone);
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

/** Creates a routine that switches two lamps on with 50 %, and sends the vacuum to its dock, every day at 6:30. */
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
    await phone.switch('Start').click(); // off, which shows the switch "Dock"
    await phone.switch('Dock').click();
  });
  await phone.expectText('Dock: on');
  await phone.press('Save routine');
  await phone.expectText('Every day 06:30');
}

/** Waits until the device has a single routine, with this schedule. */
async function expectSchedule(device: SimulatedDevice, schedule: string) {
  const readSchedules = () => device.slots.map(({ commands }) => commands.split(';')[0]);
  await expect.poll(readSchedules).toEqual([schedule]);
}

/** Advances the home's clock to the next time at which it is 6:29 in Karachi. */
function advanceToNext629({ clock }: Home) {
  const time = new Date(clock.now());
  time.setUTCHours(1, 29, 0, 0);
  if (time.getTime() < clock.now()) time.setUTCDate(time.getUTCDate() + 1);
  clock.advance(time.getTime() - clock.now());
}
