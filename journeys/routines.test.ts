import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime, createLampTask } from './schedules.ts';
import type { OpenPhone } from './testedApp.ts';

// Devices store routines, and run them without the app. The home is in Karachi, where clocks are always 5 hours ahead of UTC.

const DAY = 86_400_000;

it.override('appOptions', { timezone: 'PKT-5', page: { timezoneId: 'Asia/Karachi' } });

it('a daily routine runs at its time on all devices, whatever their own clocks show', async ({
  home,
  phone,
}) => {
  const diningLamp = home.device('Dining lamp'); // its clock shows the time in Karachi
  const kitchenLamp = home.device('Kitchen lamp'); // its clock and the vacuum's show UTC
  const vacuum = home.device('Robot vacuum');
  await createMorningRoutine(phone);
  for (const device of [diningLamp, kitchenLamp, vacuum]) await untilRoutineIsStored(device);

  advanceTo('06:29', home);
  for (const lamp of [diningLamp, kitchenLamp])
    lamp.change({ status: 'off', brightness: { percentage: 10 } });
  vacuum.change({ cleaning: 'on' });
  advanceTo('06:30', home);

  expect(diningLamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(kitchenLamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: 9 }); // returns to its dock
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ home, openPhone }) => {
  const lamp = home.device('Dining lamp');
  storeRoutineAt630(home, lamp);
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

/** Creates a routine that switches two lamps on and sends the vacuum to its dock, every day at 06:30. */
async function createMorningRoutine(phone: OpenPhone) {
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
}

/** Stores a daily routine for a lamp in the cloud, as if another phone had created it. */
function storeRoutineAt630({ cloud }: Home, lamp: SimulatedDevice) {
  const routine = {
    id: 201,
    name: 'Morning',
    isEnabled: true,
    type: 'FIXED_TIME',
    dayOfWeek: [1, 2, 3, 4, 5, 6, 7],
    hour: 6,
    minute: 30,
    tasks: [createLampTask([lamp])],
  };
  cloud.data.change(() => cloud.storedAccount.settings.routines.push(routine));
}

/** Waits until the phone has stored a routine on the device. */
const untilRoutineIsStored = (device: SimulatedDevice) => expect.poll(() => device.slots).toHaveLength(1);

/** Advances the home's clock until it is this time in Karachi, such as "06:30". */
function advanceTo(time: string, { clock }: Home) {
  const today = new Date(clock.now()).toISOString().slice(0, 10);
  const timeToday = Date.parse(`${today}T${time}+05:00`);
  const next = timeToday < clock.now() ? timeToday + DAY : timeToday;
  clock.advance(next - clock.now());
}
