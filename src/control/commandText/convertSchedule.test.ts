import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SWITCH_PURIFIER_OFF, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

const workdays = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 };
const dim = { lampTask: { power: true, brightness: 50, sceneId: 0 } };
const DIM_COMMANDS = 's 1;gbr 127 500;p 500;';

const scene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };
const playScene = { lampTask: { power: true, brightness: 50, sceneId: scene.id } };
/** Only newer boards get the brightness before the scene. */
const OLDER_COMMANDS = `s 1;${scene.commands}l 2;`;
const NEWER_COMMANDS = `${DIM_COMMANDS}${scene.commands}l 3;`;

beforeEach(() => {
  // In this time zone, 06:30 is 04:30 UTC.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('a routine consists of its schedule and its task', () => {
  it.each([
    [
      'a lamp with an older board, which keeps UTC',
      { type: 'light', revision: '1', time: '30 4', commands: OLDER_COMMANDS },
    ],
    [
      'a lamp with a newer board, which keeps local time',
      { type: 'light', revision: '2', time: '30 6', commands: NEWER_COMMANDS },
    ],
    [
      'a lamp with an unknown board, like an older one',
      { type: 'light', revision: undefined, time: '30 4', commands: OLDER_COMMANDS },
    ],
    [
      'an unknown device, like an older lamp',
      { type: 'constructor', revision: '2', time: '30 4', commands: OLDER_COMMANDS },
    ],
  ])('for %s', (_, { type, revision, time, commands }) => {
    expect(convertRoutineToCommand(workdays, playScene, [scene], type, revision)).toBe(
      `C ${time} * * 0,1,2,3,4;${commands}`,
    );
  });

  it.each(['1', '3'])('for a vacuum of revision %s, which keeps UTC', (revision) => {
    const task = { vacuumCleanerTask: { start: true } };
    expect(convertRoutineToCommand(workdays, task, [], 'vacuumrobot', revision)).toBe(
      'C 30 4 * * 0,1,2,3,4;s 1;',
    );
  });

  it.each(['1', '3'])('for an air purifier of revision %s, which keeps local time', (revision) => {
    expect(convertRoutineToCommand(workdays, {}, [], 'airpurifier', revision)).toBe(
      WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF,
    );
  });

  it('for a fish feeder, which keeps local time', () => {
    const task = { fishFeederTask: { feedAmount: 2 } };
    expect(convertRoutineToCommand(workdays, task, [], 'fishFeeder')).toBe('C 30 6 * * 0,1,2,3,4;fq 2;');
  });
});

it('a routine of an unknown type consists of its task alone', () => {
  expect(convertRoutineToCommand({ ...workdays, type: 'ELSE' }, dim, [])).toBe(DIM_COMMANDS);
});

it('a timer consists of its duration in seconds and its task', () => {
  expect(convertTimerToCommand({ duration: 300_000 }, dim, [])).toBe(`R 300;${DIM_COMMANDS}`);
});

it('pet fountains have neither routines nor timers', () => {
  expect(convertRoutineToCommand(workdays, dim, [], 'drinu')).toBe('');
  expect(convertTimerToCommand({ duration: 300_000 }, dim, [], 'drinu')).toBe('');
});

it('conversions are only logged if their scope is selected', () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => {});
  convertRoutineToCommand(workdays, dim, []);
  expect(print).not.toHaveBeenCalled();

  setLoggingScope([LoggingScope.LIBRARY]);
  convertRoutineToCommand(workdays, dim, []);
  setLoggingScope([LoggingScope.ROUTINE]);
  expect(print).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
});
