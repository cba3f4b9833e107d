import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

// The home is in Karachi, where 6:30 is 1:30 in UTC all year.
const KARACHI = 'PKT-5'; // in the notation of devices, -5 is 5 hours ahead of UTC
it.override('appOptions', { timezone: KARACHI });
it.override('phoneOptions', { browser: { timezoneId: 'Asia/Karachi' } });

describe('a routine for 6:30', () => {
  it('is stored as 1:30 on devices whose clocks use UTC', async ({ home, phone }) => {
    await createMorningRoutine(phone);

    // The minute comes before the hour. The days are listed, because a time in UTC can be on another day.
    const DAILY_AT_1_30 = /^C 30 1 \* \* 0,1,2,3,4,5,6;/;
    await expectStored(home.device('Kitchen lamp'), DAILY_AT_1_30);
    await expectStored(home.device('Robot vacuum'), DAILY_AT_1_30);
  });

  it('is stored as 6:30 on a device whose clock uses local time', async ({ home, phone }) => {
    const lampWithLocalTime = home.device('Dining lamp');
    await createMorningRoutine(phone);

    const DAILY_AT_6_30 = /^C 30 6 \* \* \*;/;
    await expectStored(lampWithLocalTime, DAILY_AT_6_30);
  });

  it('runs at 6:30 on all devices', async ({ home, phone }) => {
    const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
    const vacuum = home.device('Robot vacuum');
    await createMorningRoutine(phone); // by default, it switches lamps on at 50 %; it also sends the vacuum to its dock
    for (const device of [...lamps, vacuum]) await expectStored(device, /^C 30 /);

    advanceToNext629(home);
    for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
    vacuum.change({ cleaning: 'on' });
    home.clock.advance(60_000);

    const RETURN_TO_DOCK = 9;
    for (const lamp of lamps)
      expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
    expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: RETURN_TO_DOCK });
  });
});

it('a lamp’s second routine can only be saved if it is at another time', async ({ phone }) => {
  await createMorningRoutine(phone); // at 6:30, also for the dining lamp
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
    await phone.switch('Start').click(); // off, which shows the switch "Dock"
    await phone.switch('Dock').click();
  });
  await phone.expectText('Dock: on');
  await phone.press('Save routine');
  await phone.expectText('Every day 06:30');
}

/** Waits until the device has a single routine, whose script matches `script`. */
async function expectStored(device: SimulatedDevice, script: RegExp) {
  await expect.poll(() => device.slots).toMatchObject([{ commands: expect.stringMatching(script) }]);
}

/** Advances the home's clock to the next time at which it is 6:29 in Karachi. */
function advanceToNext629({ clock }: Home) {
  const time = new Date(clock.now());
  time.setUTCHours(1, 29, 0, 0);
  if (time.getTime() < clock.now()) time.setUTCDate(time.getUTCDate() + 1);
  clock.advance(time.getTime() - clock.now());
}
