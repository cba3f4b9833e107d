import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DIM_TO_HALF, START_VACUUM, SWITCH_ON, SWITCH_PURIFIER_OFF } from '#/devices/testing/deviceCommands';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

// The app converts routines and timers to scripts, which devices store. A script consists of a time and a task.

const routine = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 }; // Monday to Friday
const timer = { duration: 300_000 };
const WEEKDAYS_AT_6_30 = 'C 30 6 * * 0,1,2,3,4;'; // in scripts, Monday is 0
const WEEKDAYS_AT_4_30 = 'C 30 4 * * 0,1,2,3,4;';

const lampTask = { lampTask: { power: true, brightness: 50, sceneId: 0 } };
const COMMANDS_OF_LAMP_TASK = SWITCH_ON + DIM_TO_HALF;
const noScenes: [] = [];

/** Hardware revisions. Lamps of revision 1 get their routines in UTC, newer lamps in local time. */
const REVISIONS = ['1', '2', '3'];

describe('in a time zone in which 06:30 is 04:30 UTC,', () => {
  beforeEach(() => {
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
  });
  afterEach(() => {
    vi.restoreAllMocks();
  });

  it.each(REVISIONS)('a vacuum of any revision (%s) gets its routines in UTC', (revision) => {
    const task = { vacuumCleanerTask: { start: true } };
    const script = convertRoutineToCommand(routine, task, noScenes, 'vacuumrobot', revision);
    expect(script).toBe(WEEKDAYS_AT_4_30 + START_VACUUM);
  });

  it.each(REVISIONS)('an air purifier of any revision (%s) gets its routines in local time', (revision) => {
    const switchOff = { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false };
    const task = { airPuvraTask: switchOff };
    const script = convertRoutineToCommand(routine, task, noScenes, 'airpurifier', revision);
    expect(script).toBe(WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF);
  });

  it('a fish feeder gets its routines in local time', () => {
    const GIVE_TWO_PORTIONS = 'fq 2;';
    const task = { fishFeederTask: { feedAmount: 2 } };
    const script = convertRoutineToCommand(routine, task, noScenes, 'fishFeeder');
    expect(script).toBe(WEEKDAYS_AT_6_30 + GIVE_TWO_PORTIONS);
  });
});

it('a routine of an unknown type consists of its task alone', () => {
  const unknownRoutine = { ...routine, type: 'FROM_A_NEWER_APP' };
  const script = convertRoutineToCommand(unknownRoutine, lampTask, noScenes);
  expect(script).toBe(COMMANDS_OF_LAMP_TASK);
});

it('a timer of 300 seconds counts down, and then does its task', () => {
  const COUNT_DOWN_300_SECONDS = 'R 300;';
  const script = convertTimerToCommand(timer, lampTask, noScenes);
  expect(script).toBe(COUNT_DOWN_300_SECONDS + COMMANDS_OF_LAMP_TASK);
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  expect(convertRoutineToCommand(routine, lampTask, noScenes, PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(timer, lampTask, noScenes, PET_FOUNTAIN)).toBe('');
});

describe('a conversion', () => {
  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(() => {});
  });
  afterEach(() => {
    vi.restoreAllMocks();
    setLoggingScope([LoggingScope.ROUTINE]); // the default
  });

  it('isn’t logged by default', () => {
    convertRoutineToCommand(routine, lampTask, noScenes);
    expect(console.log).not.toHaveBeenCalled();
  });

  it('logs the kind of its task if a developer has switched that on', () => {
    setLoggingScope([LoggingScope.LIBRARY]);
    convertRoutineToCommand(routine, lampTask, noScenes);
    expect(console.log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
  });
});
