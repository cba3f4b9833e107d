import type { HomeClock } from '../../clock.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, Automation, AutomationTrigger, DeviceService } from '../cloudData.ts';
import type { DeviceState, LinkedDevice } from '../deviceLinks.ts';
import { isOwnerOf } from '../devices/registeredDevices.ts';
import { isMet } from './automationConditions.ts';
import { isIn, runAutomation } from './automations.ts';
import { sunTimes } from './weather.ts';
import { isTimeOfDay, readClock } from './zoneClock.ts';

const MINUTE = 60_000;

/** Runs the automations of all accounts when it is time for them, and when a device reaches their state. */
export function watchTriggers(cloud: Cloud, clock: HomeClock): void {
  const states = new Map<string, DeviceState>();
  const stateFor = (account: Account) => (deviceId: string) => {
    const line = cloud.devices.get(deviceId);
    const device = cloud.data.value.devices.find(
      (candidate) => candidate.accountId === account.id && candidate.deviceId === deviceId,
    );
    return line && device && isOwnerOf(device, line) ? states.get(deviceId) : undefined;
  };

  const run = (isDue: (trigger: AutomationTrigger) => boolean, accountId?: string) => {
    for (const account of cloud.data.value.accounts) {
      if (accountId !== undefined && account.id !== accountId) continue;
      for (const automation of account.settings.automations) {
        const name = automation.name ?? automation.id;
        try {
          if (!isAwake(automation) || !automation.triggers?.some(isDue)) continue;
          const now = clock.now();
          if (!(automation.conditions ?? []).every((each) => isMet(each, now, stateFor(account)))) continue;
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

  clock.everyMinute((minutes) => run((trigger) => isMinuteOf(trigger, minutes * MINUTE)));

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

function isMinuteOf({ timer, sun }: AutomationTrigger, time: number): boolean {
  if (timer) {
    const { dayOfWeek, hour, minute, timeZone } = timer;
    return (
      isTimeOfDay(time, Number(hour), Number(minute), timeZone) &&
      dayOfWeek.includes(readClock(time, timeZone).day)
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
