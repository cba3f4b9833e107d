import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';
import type { AutomationCondition, AutomationTrigger } from '../cloudData.ts';
import { sunTimes } from './weather.ts';

const HOUR = 3_600_000;
const everyDay = [1, 2, 3, 4, 5, 6, 7];
const berlin = { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' };

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());
beforeEach(() => {
  home.device('Sofa lamp').change({ status: 'off' });
  home.device('Kitchen lamp').change({ status: 'off' });
});

const refTo = (name: string) => {
  const { deviceId, productId } = home.device(name);
  const { id } = home.cloud.data.value.devices.find((device) => device.deviceId === deviceId)!;
  return { localDeviceId: deviceId, cloudDeviceId: id, productId };
};

function store(
  trigger: AutomationTrigger,
  { isEnabled = true, conditions }: { isEnabled?: boolean; conditions?: AutomationCondition[] } = {},
): void {
  const state = { status: 'on', brightness: { percentage: 40 } };
  const actions = [{ entityInfo: [refTo('Sofa lamp')], service: { deviceType: 'light', state } }];
  const { settings } = home.cloud.data.value.accounts[0]!;
  settings.automations = [{ id: 'a', isEnabled, triggers: [trigger], conditions, actions }];
}

const sofaLamp = () => home.device('Sofa lamp').state;
const shines = { status: 'on', brightness: { percentage: 40 } };
const pause = () => new Promise((resolve) => setTimeout(resolve, 100));

/** Returns the weekday of a time in UTC, with Monday as 1. */
const dayAt = (time: number) => new Date(time).getUTCDay() || 7;

test('an automation runs at its time of day, in its own time zone and on its days', async () => {
  const soon = home.clock.now() + 2 * HOUR;
  const at = (time: number, dayOfWeek: number[]) => {
    // Kolkata is always 5:30 hours ahead of UTC.
    const there = new Date(time + 5.5 * HOUR);
    const [hour, minute] = [String(there.getUTCHours()), String(there.getUTCMinutes())];
    return { timer: { dayOfWeek, hour, minute, timeZone: 'Asia/Kolkata' } };
  };
  const day = dayAt(soon + 5.5 * HOUR);
  store(
    at(
      soon,
      everyDay.filter((other) => other !== day),
    ),
  );
  home.clock.advance(3 * HOUR);
  await pause();
  expect(sofaLamp().status).toBe('off');

  const later = home.clock.now() + HOUR;
  store(at(later, [dayAt(later + 5.5 * HOUR)]));
  home.clock.advance(2 * HOUR);
  await expect.poll(sofaLamp).toMatchObject(shines);
});

test('an automation runs 90 minutes before sunset, unless it is disabled', async () => {
  const trigger = { sun: { ...berlin, sunSet: { offset: '-90', dayOfWeek: everyDay } } };
  store(trigger, { isEnabled: false });
  home.clock.advance(24 * HOUR);
  await pause();
  expect(sofaLamp().status).toBe('off');

  store(trigger);
  const now = home.clock.now();
  const next = [0, 24].map((hours) => sunTimes(berlin, now + hours * HOUR)!.sunset - 1.5 * HOUR);
  const due = next.find((time) => time > now + 60_000)!;
  home.clock.advance(due - now - 60_000);
  await pause();
  expect(sofaLamp().status).toBe('off');
  home.clock.advance(60_000);
  await expect.poll(sofaLamp).toMatchObject(shines);
});

test('an automation runs when a device reaches a state, not while it stays there', async () => {
  store({ device: { entityInfo: [refTo('Kitchen lamp')], service: { state: { status: 'on' } } } });
  home.device('Kitchen lamp').change({ status: 'on' });
  await expect.poll(sofaLamp).toMatchObject(shines);
  home.device('Sofa lamp').change({ status: 'off' });
  home.device('Kitchen lamp').change({ brightness: { percentage: 11 } });
  await pause();
  expect(sofaLamp().status).toBe('off');
});

test('an automation for a returning vacuum only runs if its condition is met', async () => {
  const vacuum = home.device('Robot vacuum');
  const goHome = async () => {
    vacuum.change({ cleaning: 'on' });
    vacuum.change({ workingmode: 9 });
    await pause();
  };
  // Apps send both values, although a returning vacuum reports that it isn't cleaning.
  const state = { working_mode: 9, cleaning: 'on' };
  const trigger = { device: { entityInfo: [refTo('Robot vacuum')], service: { state } } };
  const kitchenLampIsOn = { entityInfo: [refTo('Kitchen lamp')], service: { state: { status: 'on' } } };
  store(trigger, { conditions: [{ device: kitchenLampIsOn }] });
  await goHome();
  expect(sofaLamp().status).toBe('off');

  home.device('Kitchen lamp').change({ status: 'on' });
  await goHome();
  await expect.poll(sofaLamp).toMatchObject(shines);
});
