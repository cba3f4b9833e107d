import { isDeepStrictEqual } from 'node:util';
import type { HomeClock } from '../../clock.ts';
import type { Cloud } from '../cloud.ts';
import type { Automation, AutomationTrigger, DeviceService } from '../cloudData.ts';
import type { DeviceState, LinkedDevice } from '../deviceLinks.ts';
import { isOwnerOf } from '../devices/registeredDevices.ts';
import { deviceKey, runAutomation } from './automations.ts';
import { sunTimes } from './weather.ts';

const MINUTE = 60_000;

/** Runs the automations of all accounts when it is time for them, and when a device reaches their state. */
export function watchTriggers(cloud: Cloud, clock: HomeClock): void {
  const run = (isDue: (trigger: AutomationTrigger) => boolean, accountId?: string) => {
    for (const account of cloud.data.value.accounts) {
      if (accountId !== undefined && account.id !== accountId) continue;
      for (const automation of account.settings.automations) {
        const name = automation.name ?? automation.id;
        try {
          if (!isAwake(automation) || !automation.triggers?.some(isDue)) continue;
        } catch (error) {
          // Those that came with a whole settings document are stored unread.
          cloud.log(`The automation "${name}" makes no sense: ${(error as Error).message}`);
          continue;
        }
        cloud.log(`The automation "${name}" runs`);
        runAutomation(cloud, account, automation).catch((error) => cloud.log((error as Error).message));
      }
    }
  };

  const waitForMinute = (minute: number) =>
    clock.at(minute, () => {
      waitForMinute(minute + MINUTE);
      run((trigger) => isMinuteOf(trigger, minute));
    });
  waitForMinute(Math.ceil(clock.now() / MINUTE) * MINUTE);

  const states = new Map<string, DeviceState>();
  cloud.devices.on('connected', ({ deviceId, state }) => states.set(deviceId, { ...state }));
  cloud.devices.on('state', (line, change) => {
    const before = states.get(line.deviceId) ?? {};
    const after = { ...before, ...change };
    states.set(line.deviceId, after);
    const reaches = ({ device }: AutomationTrigger) =>
      device !== undefined && names(device, line) && !isIn(device, before) && isIn(device, after);
    for (const device of cloud.data.value.devices) {
      if (device.deviceId === line.deviceId && isOwnerOf(device, line)) run(reaches, device.accountId);
    }
  });
}

const isAwake = ({ isEnabled }: Automation) => isEnabled !== false;

const names = ({ entityInfo = [] }: DeviceService, { deviceId }: LinkedDevice) =>
  entityInfo.some(({ localDeviceId }) => localDeviceId === deviceId);

/** Whether a device is in the state that a trigger waits for. */
const isIn = ({ service }: DeviceService, state: DeviceState): boolean =>
  Object.entries(service?.state ?? {}).every(([key, wish]) =>
    key === 'sceneId'
      ? String(state.active_scene) === String(wish)
      : isDeepStrictEqual(state[deviceKey(key)], wish),
  );

function isMinuteOf({ timer, sun }: AutomationTrigger, time: number): boolean {
  if (timer) {
    const now = readClock(time, timer.timeZone);
    return (
      timer.dayOfWeek.includes(now.day) &&
      Number(timer.hour) === now.hour &&
      Number(timer.minute) === now.minute
    );
  }
  const event = sun?.sunRise ?? sun?.sunSet;
  if (!sun || !event) return false;
  const shift = Number(event.offset) * MINUTE;
  const times = sunTimes(sun, time - shift);
  const moment = sun.sunRise ? times?.sunrise : times?.sunset;
  return (
    moment !== undefined &&
    Math.floor((moment + shift) / MINUTE) * MINUTE === time &&
    event.dayOfWeek.includes(readClock(moment, sun.timeZone).day)
  );
}

const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];
const clocks = new Map<string, Intl.DateTimeFormat>();

/** What the clocks of a time zone show; Monday is 1. */
function readClock(time: number, timeZone: string): { day: number; hour: number; minute: number } {
  let clock = clocks.get(timeZone);
  if (!clock) {
    const options = { weekday: 'short', hour: 'numeric', minute: 'numeric', hourCycle: 'h23' } as const;
    clock = new Intl.DateTimeFormat('en-US', { ...options, timeZone });
    clocks.set(timeZone, clock);
  }
  const parts = Object.fromEntries(clock.formatToParts(time).map(({ type, value }) => [type, value]));
  return {
    day: DAYS.indexOf(parts.weekday ?? '') + 1,
    hour: Number(parts.hour),
    minute: Number(parts.minute),
  };
}
