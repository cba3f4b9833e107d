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

// A routine or timer is sent to its device as a script: first when it runs, then what it does. For example,
// "C 30 6 * * 0,1,2,3,4;s 1;" switches a lamp on from Monday (0) to Friday (4) at 06:30. Some devices keep local time.
// The others keep UTC, so the times of their routines have to be converted.

const weekdayRoutine = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 }; // Monday to Friday
const fiveMinutes = { duration: 300_000 };
const dimToHalf = { lampTask: { power: true, brightness: 50, sceneId: 0 } };

beforeEach(() => {
  // In this time zone, 06:30 is 04:30 UTC.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
});
afterEach(() => {
  vi.restoreAllMocks();
});

// Older boards keep UTC, and can't dim a scene. Newer boards keep local time, and can.
describe('a routine that plays a scene at half brightness', () => {
  const PLAY_SCENE = '5ch 1 2 3 4 5 6 7;p 8;'; // What exactly the scene does doesn't matter here.
  const scene = { id: 105, label: '', colors: [], commands: PLAY_SCENE };
  const SCRIPT_FOR_OLDER_BOARD = WEEKDAYS_AT_4_30 + SWITCH_ON + PLAY_SCENE + repeatFromCommand(2);
  // Command 3 is the pause after dimming. It is repeated with the scene, which does no harm.
  const SCRIPT_FOR_NEWER_BOARD =
    WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF + PLAY_SCENE + repeatFromCommand(3);

  const convertFor = ({ type, board }: { type: string; board?: string }) => {
    const playScene = { lampTask: { power: true, brightness: 50, sceneId: scene.id } };
    return convertRoutineToCommand(weekdayRoutine, playScene, [scene], type, board);
  };

  it('is sent in UTC and without its brightness to a lamp with an older board', () => {
    expect(convertFor({ type: 'light', board: '1' })).toBe(SCRIPT_FOR_OLDER_BOARD);
  });

  it('is sent in local time and with its brightness to a lamp with a newer board', () => {
    expect(convertFor({ type: 'light', board: '2' })).toBe(SCRIPT_FOR_NEWER_BOARD);
  });

  it('is sent to a lamp with an unknown board as if the board were older', () => {
    expect(convertFor({ type: 'light', board: undefined })).toBe(SCRIPT_FOR_OLDER_BOARD);
  });

  it('is sent to a device of an unknown type as if it were a lamp with an older board', () => {
    const unknownType = 'constructor'; // Every JavaScript object has this key, so a careless look-up would find it.
    expect(convertFor({ type: unknownType, board: '2' })).toBe(SCRIPT_FOR_OLDER_BOARD);
  });
});

// For vacuums and purifiers, the board makes no difference.
it.each(['1', '2', '3'])('a vacuum with board %s gets its routines in UTC', (board) => {
  const task = { vacuumCleanerTask: { start: true } };
  expect(convertRoutineToCommand(weekdayRoutine, task, [], 'vacuumrobot', board)).toBe(
    WEEKDAYS_AT_4_30 + START_VACUUM,
  );
});

it.each(['1', '2', '3'])('an air purifier with board %s gets its routines in local time', (board) => {
  const switchOff = {
    airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
  };
  expect(convertRoutineToCommand(weekdayRoutine, switchOff, [], 'airpurifier', board)).toBe(
    WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF,
  );
});

it('a fish feeder gets its routines in local time', () => {
  const GIVE_TWO_PORTIONS = 'fq 2;';
  const task = { fishFeederTask: { feedAmount: 2 } };
  expect(convertRoutineToCommand(weekdayRoutine, task, [], 'fishFeeder')).toBe(
    WEEKDAYS_AT_6_30 + GIVE_TWO_PORTIONS,
  );
});

it('a routine of an unknown type consists of its task alone', () => {
  const routine = { ...weekdayRoutine, type: 'FROM_A_NEWER_APP' };
  expect(convertRoutineToCommand(routine, dimToHalf, [])).toBe(SWITCH_ON + DIM_TO_HALF);
});

it('a timer counts down, and then does its task', () => {
  expect(convertTimerToCommand(fiveMinutes, dimToHalf, [])).toBe(IN_FIVE_MINUTES + SWITCH_ON + DIM_TO_HALF);
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  expect(convertRoutineToCommand(weekdayRoutine, dimToHalf, [], PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(fiveMinutes, dimToHalf, [], PET_FOUNTAIN)).toBe('');
});

// Developers can compare the scripts in the log with those on a device.
describe('a conversion', () => {
  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(() => {});
  });
  afterEach(() => setLoggingScope([LoggingScope.ROUTINE])); // the default

  it('isn’t logged unless a developer asks for it', () => {
    convertRoutineToCommand(weekdayRoutine, dimToHalf, []);
    expect(console.log).not.toHaveBeenCalled();
  });

  it('is logged if a developer has switched on the logs of conversions', () => {
    setLoggingScope([LoggingScope.LIBRARY]);
    convertRoutineToCommand(weekdayRoutine, dimToHalf, []);
    expect(console.log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
  });
});
