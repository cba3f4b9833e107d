import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  DIM_TO_HALF,
  IN_FIVE_MINUTES,
  repeatFromCommand,
  START_VACUUM,
  SWITCH_ON,
  SWITCH_PURIFIER_OFF,
  WEEKDAYS_AT_4_30,
  WEEKDAYS_AT_6_30,
} from '#/devices/testing/deviceCommands';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

// A routine or timer is sent to its device as a script: first when it runs, then what it does. Some devices keep local
// time. The others keep UTC, so their routines have to be converted.

const weekdaysAt630 = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 };
const fiveMinutes = { duration: 300_000 };
const dimToHalf = { lampTask: { power: true, brightness: 50, sceneId: 0 } };

beforeEach(() => {
  // In this time zone, 06:30 is 04:30 UTC.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('a routine that plays a scene', () => {
  /** What exactly the scene does doesn't matter here. */
  const scene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };
  const playScene = { lampTask: { power: true, brightness: 50, sceneId: scene.id } };
  // The script repeats for ever from the command with this number. The schedule is command 0.
  const PLAY_SCENE = SWITCH_ON + scene.commands + repeatFromCommand(2);
  const DIM_AND_PLAY_SCENE = SWITCH_ON + DIM_TO_HALF + scene.commands + repeatFromCommand(3);

  it.each([
    [
      'is sent in UTC and without its brightness to a lamp with an older board',
      { type: 'light', board: '1', script: WEEKDAYS_AT_4_30 + PLAY_SCENE },
    ],
    [
      'is sent in local time and with its brightness to a lamp with a newer board',
      { type: 'light', board: '2', script: WEEKDAYS_AT_6_30 + DIM_AND_PLAY_SCENE },
    ],
    [
      'is sent in UTC and without its brightness to a lamp with an unknown board',
      { type: 'light', board: undefined, script: WEEKDAYS_AT_4_30 + PLAY_SCENE },
    ],
    [
      'is sent in UTC and without its brightness to an unknown type with the name of a built-in property',
      // Unknown types get the same script as older lamps. Every JavaScript object has a "constructor", which must not be
      // taken for a known type.
      { type: 'constructor', board: '2', script: WEEKDAYS_AT_4_30 + PLAY_SCENE },
    ],
  ])('%s', (_, { type, board, script }) => {
    expect(convertRoutineToCommand(weekdaysAt630, playScene, [scene], type, board)).toBe(script);
  });
});

it.each(['1', '3'])('a vacuum with board %s gets its routines in UTC', (board) => {
  const task = { vacuumCleanerTask: { start: true } };
  expect(convertRoutineToCommand(weekdaysAt630, task, [], 'vacuumrobot', board)).toBe(
    WEEKDAYS_AT_4_30 + START_VACUUM,
  );
});

it.each(['1', '3'])('an air purifier with board %s gets its routines in local time', (board) => {
  const switchOff = {}; // purifiers are switched off by a task without a part for them
  expect(convertRoutineToCommand(weekdaysAt630, switchOff, [], 'airpurifier', board)).toBe(
    WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF,
  );
});

it('a fish feeder gets its routines in local time', () => {
  const GIVE_TWO_PORTIONS = 'fq 2;';
  const task = { fishFeederTask: { feedAmount: 2 } };
  expect(convertRoutineToCommand(weekdaysAt630, task, [], 'fishFeeder')).toBe(
    WEEKDAYS_AT_6_30 + GIVE_TWO_PORTIONS,
  );
});

it('a routine of an unknown type consists of its task alone', () => {
  const routine = { ...weekdaysAt630, type: 'FROM_A_NEWER_APP' };
  expect(convertRoutineToCommand(routine, dimToHalf, [])).toBe(SWITCH_ON + DIM_TO_HALF);
});

it('a timer counts down, and then does its task', () => {
  expect(convertTimerToCommand(fiveMinutes, dimToHalf, [])).toBe(IN_FIVE_MINUTES + SWITCH_ON + DIM_TO_HALF);
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  expect(convertRoutineToCommand(weekdaysAt630, dimToHalf, [], PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(fiveMinutes, dimToHalf, [], PET_FOUNTAIN)).toBe('');
});

describe('a conversion', () => {
  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(() => {});
  });
  afterEach(() => setLoggingScope([LoggingScope.ROUTINE])); // the default

  it('isn’t logged by default', () => {
    convertRoutineToCommand(weekdaysAt630, dimToHalf, []);
    expect(console.log).not.toHaveBeenCalled();
  });

  it('is logged if a developer selects that', () => {
    setLoggingScope([LoggingScope.LIBRARY]);
    convertRoutineToCommand(weekdaysAt630, dimToHalf, []);
    expect(console.log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
  });
});
