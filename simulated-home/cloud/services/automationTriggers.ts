import type { HomeClock } from '../../clock.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, Automation, AutomationTrigger, DeviceService } from '../cloudData.ts';
import type { DeviceState, LinkedDevice } from '../deviceLinks.ts';
import { isCurrentRegistration } from '../devices/registeredDevices.ts';
import { isMet } from './automationConditions.ts';
import { isInState, runAutomation } from './automations.ts';
import { sunTimes } from './weather.ts';
import { isTimeOfDay, readClock } from './zoneClock.ts';

const MINUTE = 60_000;

/** Runs the automations of all accounts at their set times, or when a device reaches the state that triggers them. */
export function watchTriggers(cloud: Cloud, clock: HomeClock): void {
  const states = new Map<string, DeviceState>();
  const stateFor = (account: Account) => (deviceId: string) => {
    const linkedDevice = cloud.devices.get(deviceId);
    const device = cloud.data.value.devices.find(
      (candidate) => candidate.accountId === account.id && candidate.deviceId === deviceId,
    );
    return linkedDevice && device && isCurrentRegistration(device, linkedDevice)
      ? states.get(deviceId)
      : undefined;
  };

  const run = (isDue: (trigger: AutomationTrigger) => boolean, accountId?: string) => {
    for (const account of cloud.data.value.accounts) {
      if (accountId !== undefined && account.id !== accountId) continue;
      for (const automation of account.settings.automations) {
        const name = automation.name ?? automation.id;
        try {
          if (!isActive(automation) || !automation.triggers?.some(isDue)) continue;
          const now = clock.now();
          if (!(automation.conditions ?? []).every((each) => isMet(each, now, stateFor(account)))) continue;
        } catch (error) {
          // Automations can be invalid, because those in a settings document are stored without validation.
          cloud.log(`The automation "${name}" is invalid: ${(error as Error).message}`);
          continue;
        }
        cloud.log(`Running the automation "${name}"`);
        runAutomation(cloud, account, automation).catch((error) => cloud.log((error as Error).message));
      }
    }
  };

  clock.everyMinute((minutes) => run((trigger) => isDueAt(trigger, minutes * MINUTE)));

  cloud.devices.on('connected', ({ deviceId, state }) => states.set(deviceId, { ...state }));
  cloud.devices.on('state', (linkedDevice, change) => {
    const before = states.get(linkedDevice.deviceId) ?? {};
    const after = { ...before, ...change };
    states.set(linkedDevice.deviceId, after);
    const isReached = ({ device }: AutomationTrigger) =>
      device !== undefined &&
      includesDevice(device, linkedDevice) &&
      !isInState(device, before) &&
      isInState(device, after);
    for (const device of cloud.data.value.devices) {
      if (device.deviceId === linkedDevice.deviceId && isCurrentRegistration(device, linkedDevice))
        run(isReached, device.accountId);
    }
  });
}

const isActive = ({ isEnabled }: Automation) => isEnabled !== false;

const includesDevice = ({ entityInfo = [] }: DeviceService, { deviceId }: LinkedDevice) =>
  entityInfo.some(({ localDeviceId }) => localDeviceId === deviceId);

function isDueAt({ timer, sun }: AutomationTrigger, time: number): boolean {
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
