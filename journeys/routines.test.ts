import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime, createLampTask } from './schedules.ts';

// Devices store routines, and run them without the app. The home is in Karachi, where clocks are always 5 hours ahead of UTC.

const DAY = 86_400_000;

it.override('appOptions', { timezone: 'PKT-5' });
it.override('pageOptions', { timezoneId: 'Asia/Karachi' });

describe('a routine for every day at 6:30', () => {
  it('is stored in the time of each device’s own clock', async ({ home, phone }) => {
    await phone.tab('Automation Service').click();
    await phone.tab('Routine').click();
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

    // The clock of the dining lamp shows the time in Karachi. Those of the other devices show UTC, where the routine may
    // run on another day, so the app lists the weekdays.
    const DAILY_IN_KARACHI = 'C 30 6 * * *;';
    const DAILY_IN_UTC = 'C 30 1 * * 0,1,2,3,4,5,6;';
    const SWITCH_ON = 's 1;gbr 127 500;p 500;'; // with half the brightness
    const RETURN_TO_DOCK = 'w 9;';
    const storedScripts = (name: string) => home.device(name).slots.map(({ commands }) => commands);
    await expect.poll(() => storedScripts('Dining lamp')).toEqual([DAILY_IN_KARACHI + SWITCH_ON]);
    await expect.poll(() => storedScripts('Kitchen lamp')).toEqual([DAILY_IN_UTC + SWITCH_ON]);
    await expect.poll(() => storedScripts('Robot vacuum')).toEqual([DAILY_IN_UTC + RETURN_TO_DOCK]);
  });

  it('switches the lamps on at 6:30', async ({ home, openPhone }) => {
    storeRoutineAt630(home);
    await openPhone(); // stores the routine on the devices
    const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
    for (const lamp of lamps) await expect.poll(() => lamp.slots).toHaveLength(1);

    advanceTo('06:29', home);
    for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
    advanceTo('06:30', home);

    const onWithDefaultBrightness = { status: 'on', brightness: { percentage: 50 } };
    for (const lamp of lamps) expect(lamp.state).toMatchObject(onWithDefaultBrightness);
  });

  it('sends the vacuum to its dock at 6:30', async ({ home, openPhone }) => {
    storeRoutineAt630(home);
    await openPhone(); // stores the routine on the devices
    const vacuum = home.device('Robot vacuum');
    await expect.poll(() => vacuum.slots).toHaveLength(1);

    advanceTo('06:29', home);
    vacuum.change({ cleaning: 'on' });
    advanceTo('06:30', home);

    const RETURN_TO_DOCK = 9;
    expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: RETURN_TO_DOCK });
  });
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ home, openPhone }) => {
  storeRoutineAt630(home);
  const phone = await openPhone();
  await phone.tab('Automation Service').click();
  await phone.tab('Routine').click();
  await phone.expectText('Every day 06:30');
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

/**
 * Stores a routine in the cloud, as if another phone had created it. Every day at 6:30, it switches two lamps on, and sends
 * the vacuum to its dock.
 */
function storeRoutineAt630({ cloud, device }: Home) {
  const routine = {
    id: 201,
    name: 'Morning',
    isEnabled: true,
    type: 'FIXED_TIME',
    dayOfWeek: [1, 2, 3, 4, 5, 6, 7],
    hour: 6,
    minute: 30,
    tasks: [
      createLampTask([device('Kitchen lamp'), device('Dining lamp')]),
      {
        name: '',
        devices: [device('Robot vacuum').deviceId],
        rooms: [],
        groups: [],
        vacuumCleanerTask: { dock: true },
      },
    ],
  };
  cloud.data.change(() => cloud.storedAccount.settings.routines.push(routine));
}

/** Advances the home's clock until it is this time in Karachi, such as "06:30". */
function advanceTo(time: string, { clock }: Home) {
  const today = new Date(clock.now()).toISOString().slice(0, 10);
  const timeToday = Date.parse(`${today}T${time}+05:00`);
  const next = timeToday < clock.now() ? timeToday + DAY : timeToday;
  clock.advance(next - clock.now());
}
