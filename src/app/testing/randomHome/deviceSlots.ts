import { vi } from 'vitest';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { home } from '../phonesOfOneCloud';
import { homeInCloud } from '../wholeHome';

/*
 * Devices store routines and timers in numbered slots. These functions describe the slots of each device as sorted
 * texts, such as "201 at 7:30 on 0,1 with 127" for a routine, and "1" for a running timer.
 */

// The time zone of some lamps. In another one, their schedules would differ from the cloud's.
vi.stubEnv('TZ', 'UTC');

type SlotsOfDevices = Record<string, string[]>;

interface RoutineSlot {
  id: number;
  hour: unknown;
  minute: unknown;
  /** Devices count the days from 0. */
  days: unknown;
  /** From 0 to 255. */
  brightness: unknown;
}

const describeRoutine = ({ id, hour, minute, days, brightness }: RoutineSlot) =>
  `${id} at ${hour}:${minute} on ${days} with ${brightness}`;

/** Returns the routines and timers that the devices have stored. */
export function schedulesOnDevices(): SlotsOfDevices {
  const describe = ({ id, commands }: { id: number; commands: string }) => {
    if (id <= 200) return `${id}`; // a timer
    const [, minute, hour, days, brightness] =
      /^C (\d+) (\d+) \S+ \S+ ([\d,]+);.*gbr (\d+)/.exec(commands) ?? [];
    return describeRoutine({ id, hour, minute, days, brightness });
  };
  return Object.fromEntries(
    home.devices.map(({ deviceId, slots }) => [deviceId, slots.map(describe).sort()]),
  );
}

/** Returns the routines and timers that the devices should have stored, according to the home in the cloud. */
export function schedulesAccordingToCloud(): SlotsOfDevices {
  const { routines, timers } = homeInCloud() as unknown as { routines: Routine[]; timers: Timer[] };
  const describeSlots = (deviceId: string) => [
    ...timers
      .filter(({ runningUntil, savedDevices }) => runningUntil && savedDevices?.includes(deviceId))
      .map(({ id }) => `${id}`),
    ...routines
      .filter(({ tasks }) => tasks[0]!.devices.includes(deviceId))
      .map(({ id, hour, minute, dayOfWeek, tasks }) =>
        describeRoutine({
          id,
          hour,
          minute,
          days: dayOfWeek.map((day) => day - 1),
          brightness: Math.floor(tasks[0]!.lampTask!.brightness! * 2.55),
        }),
      ),
  ];
  return Object.fromEntries(home.devices.map(({ deviceId }) => [deviceId, describeSlots(deviceId).sort()]));
}

/** Returns the commands that have changed slots, as lines for a log. */
export const getSlotCommands = (): string[] =>
  home.devices.flatMap(({ deviceId, journal }) =>
    journal.list('routine').flatMap(({ at, via, body }) => {
      const { action, id, commands = '' } = body as Record<string, string>;
      return id
        ? `${at % 1_000_000} ${deviceId} receives ${action} ${id} ${commands.slice(0, 12)} (${via})`
        : [];
    }),
  );

/** Returns the key of each device. Each setup gives a device a new one, without which the app can't control it. */
export const keysOnDevices = (): Record<string, unknown> =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));

/** Returns the keys of `keysOnDevices` that the cloud has stored. */
export const keysInCloud = (): Record<string, unknown> =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );
