/*
 * Describes a robot vacuum as functions that take its state and return only the fields that
 * change, without modifying the state themselves. Requests, script commands and passing minutes
 * each yield such a change. The `workingstatus` links them: a change that starts or stops the
 * cleaning also sets it, and it then decides whether a minute drains the battery, charges it or
 * does nothing.
 */
import type { DeviceState } from '../cloud/deviceLinks.ts';
import { type Behaviour, isOneOf, isOnOff } from './behaviour.ts';

const Working = {
  standby: 2,
  cleaning: 3,
  docking: 10,
  charging: 11,
  charged: 13,
  error: 14,
} as const;

const STATUS_NAMES: Record<number, string> = {
  1: 'asleep',
  2: 'on standby',
  10: 'on its way to the dock',
  11: 'charging',
  12: 'charging',
  13: 'charged',
  14: 'stopped with an error',
};

const SMART = 3;
const GO_CHARGE = 9;

/** The `workingstatus` while cleaning, by `workingmode`. */
const CLEANING_BY_MODE: Record<number, number> = { 2: 5, 3: 4, 4: 7, 6: 8, 8: 6 };

/** How many minutes of cleaning reduce a part's condition by one percent. */
const WEAR: Record<string, number> = { filter: 90, rollingbrush: 180, sidebrush: 120 };

const LOW_BATTERY = 15;
const MINUTES_PER_PERCENT_CHARGED = 3;

const isCleaning = (state: DeviceState) => state.cleaning === 'on';

/**
 * Without a new mode, the vacuum cleans in its stored one. A docked vacuum has mode 9, which isn't
 * a cleaning mode, so it starts in mode 3 with the status 4. Modes missing from the table, such as
 * 5, get the general status 3.
 */
function startCleaning(state: DeviceState, mode = Number(state.workingmode)): DeviceState {
  const workingmode = mode === GO_CHARGE ? SMART : mode;
  return {
    cleaning: 'on',
    workingmode,
    workingstatus: CLEANING_BY_MODE[workingmode] ?? Working.cleaning,
    // Starting to clean clears the errors, because the user is assumed to have removed the cause.
    errors: ['FAULT_NONE'],
  };
}

const goToDock: DeviceState = { workingmode: GO_CHARGE, cleaning: 'off', workingstatus: Working.docking };

export const robotVacuum: Behaviour = {
  needsAction: true,
  usesUtc: () => true,
  writableFields: {
    cleaning: isOnOff,
    workingmode: isOneOf(1, 2, 3, 4, 5, 6, 7, 8, 9),
    suction: isOneOf(1, 2, 3, 4),
    beeping: isOnOff,
    direction: isOneOf(1, 2, 3, 4, 5),
    status: isOnOff,
    power: isOnOff,
  },
  interruptingFields: [],
  // The order of the cases matters. Errors outrank everything else, and mode 9 has to be handled
  // before the other modes, or it would start a cleaning vacuum again instead of sending it home.
  withConsequences(state, change) {
    const faults = change.errors as string[] | undefined;
    if (faults?.some((name) => name !== 'FAULT_NONE')) {
      return { cleaning: 'off', workingstatus: Working.error, ...change };
    }
    // Reached by `['FAULT_NONE']` and by an empty list, which both mean that no error is left.
    if (faults) return { workingstatus: Working.standby, ...change };
    if (change.workingmode === GO_CHARGE) {
      // A vacuum in its dock keeps its status, so 11 stays 11. With any other status, such as 4,
      // it stops cleaning and gets 10.
      const isHome = state.workingstatus === Working.charging || state.workingstatus === Working.charged;
      return { ...change, ...(isHome ? {} : goToDock) };
    }
    const mode = change.workingmode as number | undefined;
    // A mode alone takes effect at once only during cleaning: mode 4 then gives the status 7.
    // Otherwise it is just stored for the next start.
    if (change.cleaning === 'on' || (mode !== undefined && isCleaning(state) && change.cleaning !== 'off')) {
      return { ...change, ...startCleaning(state, mode) };
    }
    if (change.cleaning === 'off') {
      // Under manual control, `cleaning` can be 'off' while the status is 3, so both are checked.
      // A charging vacuum that receives 'off' keeps charging.
      const moves = isCleaning(state) || state.workingstatus === Working.cleaning;
      return moves ? { ...change, workingstatus: Working.standby } : change;
    }
    // Under manual control, the vacuum reports that it is cleaning until it receives `cleaning: 'off'`.
    if (change.direction !== undefined) return { ...change, workingstatus: Working.cleaning };
    return change;
  },
  run({ word, numbers: [first = 0] }) {
    if (word === 's') return { cleaning: first === 1 ? 'on' : 'off' };
    if (word === 'w') return { workingmode: first };
    if (word === 'sp') return { suction: first };
    if (word === 'b') return { beeping: first === 1 ? 'on' : 'off' };
    return {};
  },
  scene: () => ({}),
  minute(state, minutes) {
    const battery = Number(state.battery);
    if (state.workingstatus === Working.docking) return { workingstatus: Working.charging };
    if (state.workingstatus === Working.charging) {
      if (battery >= 100) return { workingstatus: Working.charged };
      // Charging from 15 to 100 percent takes 85 × 3 = 255 minutes. The status changes to charged
      // in a later call, which finds the battery full.
      return minutes % MINUTES_PER_PERCENT_CHARGED === 0 ? { battery: battery + 1 } : {};
    }
    if (!isCleaning(state)) return {};
    // In minute 360, all three parts lose one percent, since 360 is a multiple of 90, 180 and 120.
    // A part at 0 stays there.
    const worn = Object.entries(WEAR)
      .filter(([key, every]) => minutes % every === 0 && Number(state[key]) > 0)
      .map(([key]) => [key, Number(state[key]) - 1]);
    const used = { battery: battery - 1, ...Object.fromEntries(worn) };
    // At 16 percent, this minute leaves 15, so the vacuum heads for its dock. The fields of
    // `goToDock` come last and end the cleaning.
    return battery - 1 <= LOW_BATTERY ? { ...used, ...goToDock } : used;
  },
  reset: (key) => (Object.hasOwn(WEAR, key) ? { [key]: 100 } : {}),
  describe: (state) => STATUS_NAMES[Number(state.workingstatus)] ?? 'cleaning',
};

export const robotVacuumState: DeviceState = {
  status: 'on',
  power: 'on',
  cleaning: 'off',
  beeping: 'off',
  workingmode: GO_CHARGE,
  workingstatus: Working.charging,
  suction: 3,
  battery: 87,
  watertank: 'out',
  errors: ['FAULT_NONE'],
  filter: 72,
  filter_tresh: 9000,
  rollingbrush: 81,
  rollingbrush_tresh: 18000,
  sidebrush: 64,
  sidebrush_tresh: 12000,
};
