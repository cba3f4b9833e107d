import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// Devices store routines and timers, and run them without the app. The home is in Karachi, where clocks are always 5 hours
// ahead of UTC.

const DAY = 86_400_000;
const MINUTE = 60_000;

it.override('appOptions', { timezone: 'PKT-5' });
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Karachi' } });

describe('a routine for every day at 6:30', () => {
  it('is stored in the time of each device’s own clock', async ({ home, phone }) => {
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

    // The clock of the dining lamp shows the time in Karachi. Those of the other devices show UTC, where the routine may
    // run on another day, so the app lists the weekdays.
    const storedRoutines = (name: string) => home.device(name).slots.map(({ commands }) => commands);
    const switchOn = 's 1;gbr 127 500;p 500;'; // with half the brightness
    const returnToDock = 'w 9;';
    await expect.poll(() => storedRoutines('Dining lamp')).toEqual([`C 30 6 * * *;${switchOn}`]);
    await expect.poll(() => storedRoutines('Kitchen lamp')).toEqual([`C 30 1 * * 0,1,2,3,4,5,6;${switchOn}`]);
    await expect
      .poll(() => storedRoutines('Robot vacuum'))
      .toEqual([`C 30 1 * * 0,1,2,3,4,5,6;${returnToDock}`]);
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
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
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

// A timer switches lamps on after a while, here after a minute.
describe('a timer', () => {
  it('can be created, started and stopped on two lamps', async ({ home, phone }) => {
    await phone.openTab('Automation Service');
    await phone.openTab('Routine');
    await phone.press('Add');
    await phone.press('Create timer');
    await phone.textbox().fill('Eggs');
    await chooseTime(phone, /^Duration/, '00', '01');
    await addTask(phone, ['Sofa lamp', 'Bedside lamp']);
    await phone.press('Save timer');

    await phone.press('Start');
    await expectRunning(home.device('Sofa lamp'));
    await expectRunning(home.device('Bedside lamp'));

    await phone.press('Stop');
    await expectNotRunning(home.device('Sofa lamp'));
    await expectNotRunning(home.device('Bedside lamp'));
  });

  it.for([
    [
      'one of its lamps refuses it',
      {
        lamps: ['Sofa lamp', 'Bedside lamp'],
        fail: (lamp: SimulatedDevice) => lamp.atHome.faults.add({ what: 'routine', status: 500 }),
      },
    ],
    [
      'its only lamp is disconnected',
      { lamps: ['Sofa lamp'], fail: (lamp: SimulatedDevice) => lamp.unplug() },
    ],
  ] as const)('does not start if %s', async ([, { lamps, fail }], { home, openPhone }) => {
    storeTimer(home, { name: 'Eggs', lamps });
    const phone = await openPhone();
    await goToTimer(phone, 'Eggs');
    await fail(home.device('Sofa lamp'));

    await phone.press('Start');

    await phone.expectText('Saving Timer Failed');
    await phone.press('OK');
    await phone.button('Start').waitFor();
    for (const lamp of lamps) await expectNotRunning(home.device(lamp));
  });

  it('is not stopped by a new name if another phone has just started it', async ({ home, openPhone }) => {
    storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp'] });
    const [phone, otherPhone] = await Promise.all([openPhone(), openPhone()]);
    await goToTimer(phone, 'Eggs');
    await goToTimer(otherPhone, 'Eggs');

    await phone.press('Eggs'); // opens the form
    await phone.textbox().fill('Soft eggs');
    await otherPhone.press('Start');
    await otherPhone.button('Stop').waitFor();
    await expectRunning(home.device('Sofa lamp'));
    await phone.press('Save timer');

    await otherPhone.button('Soft eggs').waitFor();
    await expectRunning(home.device('Sofa lamp'));
    await phone.press('Stop'); // this phone also shows the timer as running
    await expectNotRunning(home.device('Sofa lamp'));
  });

  it('can be started again once it has ended', async ({ home, openPhone }) => {
    storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp'] });
    const phone = await openPhone();
    const { clock } = phone.page;
    await clock.install();
    await phone.page.reload();
    await goToTimer(phone, 'Eggs');

    await phone.press('Start');
    await phone.button('Stop').waitFor();
    await expectRunning(home.device('Sofa lamp'));
    home.clock.advance(MINUTE); // the timer ends
    await clock.fastForward(MINUTE);

    await phone.press('Start');
    await phone.button('Stop').waitFor();
    home.clock.advance(10_000);
    await clock.fastForward(10_000);
    await phone.expectText(/^(50|[1-4]\d) sec\.$/); // 50 seconds are left, or fewer on a slow machine

    await phone.press('Stop');
    await phone.button('Start').waitFor();
    await expectNotRunning(home.device('Sofa lamp'));
  });
});

/**
 * Stores a routine in the cloud, as if another phone had created it. Every day at 6:30, it switches two lamps on, and sends
 * the vacuum to its dock.
 */
function storeRoutineAt630({ cloud, device }: Home) {
  const lamps = ['Kitchen lamp', 'Dining lamp'].map((lamp) => device(lamp).deviceId);
  const vacuum = device('Robot vacuum').deviceId;
  const routine = {
    id: 201,
    name: 'Morning',
    isEnabled: true,
    type: 'FIXED_TIME',
    dayOfWeek: [1, 2, 3, 4, 5, 6, 7],
    hour: 6,
    minute: 30,
    tasks: [
      {
        name: '',
        devices: lamps,
        rooms: [],
        groups: [],
        lampTask: { power: true, brightness: 50, sceneId: 0 },
      },
      { name: '', devices: [vacuum], rooms: [], groups: [], vacuumCleanerTask: { dock: true } },
    ],
  };
  cloud.data.change(() => cloud.storedAccount.settings.routines.push(routine));
}

/** Turns the two wheels of a time or duration to these texts, for example "06" and "30". */
async function chooseTime(phone: OpenPhone, setting: RegExp, hours: string, minutes: string) {
  await phone.press(setting);
  for (const [name, text] of [
    [/^hours$/i, hours],
    [/^minutes$/i, minutes],
  ] as const) {
    const wheel = phone.slider(name);
    await wheel.getByText(text, { exact: true }).click();
    await expect.poll(() => wheel.getAttribute('aria-valuetext')).toBe(text);
  }
  await phone.press('Save');
}

/** Adds a task for these devices. `choose` sets what they do, if they shouldn't just be switched on. */
async function addTask(phone: OpenPhone, devices: string[], choose?: () => Promise<void>) {
  await phone.press('Add new task');
  await phone.press(/^Devices/);
  for (const device of devices) await phone.checkbox(device).click();
  await phone.press('Select');
  await choose?.();
  await phone.press('Save task');
}

/** Advances the home's clock until it is this time in Karachi, such as "06:30". */
function advanceTo(time: string, { clock }: Home) {
  const today = new Date(clock.now()).toISOString().slice(0, 10);
  const timeToday = Date.parse(`${today}T${time}+05:00`);
  const next = timeToday < clock.now() ? timeToday + DAY : timeToday;
  clock.advance(next - clock.now());
}

/** Stores a timer of one minute in the cloud, as if another phone had created it. */
function storeTimer({ cloud, device }: Home, { name, lamps }: { name: string; lamps: readonly string[] }) {
  const devices = lamps.map((lamp) => device(lamp).deviceId);
  const lampTask = { power: true, brightness: 50, sceneId: 0 };
  const tasks = [{ name: '', devices, rooms: [], groups: [], lampTask }];
  cloud.data.change(() => cloud.storedAccount.settings.timers.push({ id: 1, name, duration: MINUTE, tasks }));
}

/** Opens the list of timers, and waits until it shows the timer with this name. */
async function goToTimer(phone: OpenPhone, name: string) {
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');
  await phone.button(name).waitFor();
}

/** Waits until the first timer, which has the id 1, is running on the lamp. The lamp stores the timer during this time. */
const expectRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]);

const expectNotRunning = (lamp: SimulatedDevice) => expect.poll(() => lamp.slots).toEqual([]);
