import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime, createLampTask } from './schedules.ts';

// Devices store routines, and run them without the app. The home is in Karachi, where clocks are always 5 hours ahead of UTC.

const DAY = 86_400_000;

it.override('appOptions', { timezone: 'PKT-5' });
it.override('pageOptions', { timezoneId: 'Asia/Karachi' });

it('a daily routine is stored in the time of each device’s own clock', async ({ home, phone }) => {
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
  const storedScripts = (device: string) => home.device(device).slots.map(({ commands }) => commands);
  await expect.poll(() => storedScripts('Dining lamp')).toEqual([DAILY_IN_KARACHI + SWITCH_ON]);
  await expect.poll(() => storedScripts('Kitchen lamp')).toEqual([DAILY_IN_UTC + SWITCH_ON]);
  await expect.poll(() => storedScripts('Robot vacuum')).toEqual([DAILY_IN_UTC + RETURN_TO_DOCK]);
});

it('devices run a routine at its time, whatever their own clocks show', async ({ home, openPhone }) => {
  const kitchenLamp = home.device('Kitchen lamp');
  const diningLamp = home.device('Dining lamp');
  const vacuum = home.device('Robot vacuum');
  storeRoutineAt630(home, [createLampTask([kitchenLamp, diningLamp]), createDockTask(vacuum)]);
  await openPhone();
  for (const device of [kitchenLamp, diningLamp, vacuum]) await untilRoutineIsStored(device);

  advanceTo('06:29', home);
  for (const lamp of [kitchenLamp, diningLamp])
    lamp.change({ status: 'off', brightness: { percentage: 10 } });
  vacuum.change({ cleaning: 'on' });
  advanceTo('06:30', home);

  expect(kitchenLamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(diningLamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: 9 }); // returns to its dock
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ home, openPhone }) => {
  const lamp = home.device('Dining lamp');
  storeRoutineAt630(home, [createLampTask([lamp])]);
  const phone = await openPhone();
  await untilRoutineIsStored(lamp);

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

/** Stores a daily routine in the cloud, as if another phone had created it. */
function storeRoutineAt630({ cloud }: Home, tasks: object[]) {
  const routine = {
    id: 201,
    name: 'Morning',
    isEnabled: true,
    type: 'FIXED_TIME',
    dayOfWeek: [1, 2, 3, 4, 5, 6, 7],
    hour: 6,
    minute: 30,
    tasks,
  };
  cloud.data.change(() => cloud.storedAccount.settings.routines.push(routine));
}

/** Creates the task that sends a vacuum to its dock, as apps store it. */
const createDockTask = ({ deviceId }: SimulatedDevice) => ({
  name: '',
  devices: [deviceId],
  rooms: [],
  groups: [],
  vacuumCleanerTask: { dock: true },
});

/** Waits until the phone has stored a routine on the device. */
const untilRoutineIsStored = (device: SimulatedDevice) => expect.poll(() => device.slots).toHaveLength(1);

/** Advances the home's clock until it is this time in Karachi, such as "06:30". */
function advanceTo(time: string, { clock }: Home) {
  const today = new Date(clock.now()).toISOString().slice(0, 10);
  const timeToday = Date.parse(`${today}T${time}+05:00`);
  const next = timeToday < clock.now() ? timeToday + DAY : timeToday;
  clock.advance(next - clock.now());
}
