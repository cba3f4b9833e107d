import { afterEach, describe, expect, it, vi } from 'vitest';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

// The app converts a routine or timer to a script, which its device stores: first the time, and then what to do.

const SCENE = '5ch 1 2 3 4 5 6 7;p 8;';
const scenes = [{ id: 105, label: '', colors: [], commands: SCENE }];

/** A task with something to do for each type of device. Lamps play the scene at half brightness. */
const task = {
  lampTask: { power: true, brightness: 50, sceneId: 105 },
  vacuumCleanerTask: { start: true },
  airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
  fishFeederTask: { feedAmount: 2 },
};
const TUESDAY = 2;
const routine = { type: 'FIXED_TIME', dayOfWeek: [TUESDAY], hour: 1, minute: 30 };
const timer = { duration: 300_000 };
const switchLampOn = { lampTask: { power: true, brightness: 0, sceneId: 0 } };

describe('in a home two hours ahead of UTC, the script of a routine for Tuesday 01:30', () => {
  // In scripts, days count from 0 (Monday).
  const TUESDAY_01_30 = 'C 30 1 * * 1;';
  const MONDAY_23_30 = 'C 30 23 * * 0;';
  // The last command, "l", repeats the scene.
  const FOR_OLDER_LAMPS = `${MONDAY_23_30}s 1;${SCENE}l 2;`;
  const FOR_NEWER_LAMPS = `${TUESDAY_01_30}s 1;gbr 127 500;p 500;${SCENE}l 3;`;

  afterEach(() => {
    vi.restoreAllMocks();
  });

  it.each<[string, { type: string; revisions: (string | undefined)[]; script: string }]>([
    [
      'has the time in UTC, and not the brightness, for older lamps',
      { type: 'light', revisions: ['1', undefined], script: FOR_OLDER_LAMPS },
    ],
    [
      'has the local time and the brightness for newer lamps',
      { type: 'light', revisions: ['2', '3'], script: FOR_NEWER_LAMPS },
    ],
    [
      'has the time in UTC for all vacuums',
      { type: 'vacuumrobot', revisions: ['1', '2', '3'], script: `${MONDAY_23_30}s 1;` },
    ],
    [
      'has the local time for all air purifiers',
      { type: 'airpurifier', revisions: ['1', '2', '3'], script: `${TUESDAY_01_30}rm 0 0;` },
    ],
    [
      'has the local time for fish feeders',
      { type: 'fishFeeder', revisions: [undefined], script: `${TUESDAY_01_30}fq 2;` },
    ],
    [
      // Every JavaScript object has a "constructor", so a careless look-up would find it.
      'is that of an older lamp for a device of an unknown type',
      { type: 'constructor', revisions: ['2'], script: FOR_OLDER_LAMPS },
    ],
  ])('%s', (_, { type, revisions, script }) => {
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
    for (const revision of revisions)
      expect(convertRoutineToCommand(routine, task, scenes, type, revision), revision).toBe(script);
  });
});

it('a routine of an unknown type has a script without a time', () => {
  const unknownRoutine = { ...routine, type: 'FROM_A_NEWER_APP' };
  expect(convertRoutineToCommand(unknownRoutine, switchLampOn, scenes)).toBe('s 1;');
});

it('a timer counts down 300 seconds, and then switches its lamp on', () => {
  expect(convertTimerToCommand(timer, switchLampOn, scenes)).toBe('R 300;s 1;');
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  expect(convertRoutineToCommand(routine, task, scenes, PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(timer, task, scenes, PET_FOUNTAIN)).toBe('');
});
