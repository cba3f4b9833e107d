import { describe, expect, it } from 'vitest';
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
const routine = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5, 6, 7], hour: 6, minute: 30 };
const timer = { duration: 300_000 };
const switchLampOn = { lampTask: { power: true, brightness: 0, sceneId: 0 } };

describe('the script of a routine for every day', () => {
  // Devices whose clock runs in UTC need a list of the days. The others need a star. Older lamps have revision 1.
  const ON_UTC_CLOCK = 'C 30 6 * * 0,1,2,3,4,5,6;';
  const ON_LOCAL_CLOCK = 'C 30 6 * * *;';
  // The last command, "l", repeats the scene.
  const FOR_OLDER_LAMPS = `${ON_UTC_CLOCK}s 1;${SCENE}l 2;`;
  const FOR_NEWER_LAMPS = `${ON_LOCAL_CLOCK}s 1;gbr 127 500;p 500;${SCENE}l 3;`;

  it.each<[string, { type: string; revisions: (string | undefined)[]; script: string }]>([
    [
      'is for a clock in UTC on older lamps, and lacks the brightness',
      { type: 'light', revisions: ['1', undefined], script: FOR_OLDER_LAMPS },
    ],
    [
      'is for a clock in local time on newer lamps, and has the brightness',
      { type: 'light', revisions: ['2', '3'], script: FOR_NEWER_LAMPS },
    ],
    [
      'is for a clock in UTC on all vacuums',
      { type: 'vacuumrobot', revisions: ['1', '2', '3'], script: `${ON_UTC_CLOCK}s 1;` },
    ],
    [
      'is for a clock in local time on all air purifiers',
      { type: 'airpurifier', revisions: ['1', '2', '3'], script: `${ON_LOCAL_CLOCK}rm 0 0;` },
    ],
    [
      'is for a clock in local time on fish feeders',
      { type: 'fishFeeder', revisions: [undefined], script: `${ON_LOCAL_CLOCK}fq 2;` },
    ],
    [
      // Every JavaScript object has a "constructor", so a careless look-up would find it.
      'is that of an older lamp for a device of an unknown type',
      { type: 'constructor', revisions: ['2'], script: FOR_OLDER_LAMPS },
    ],
  ])('%s', (_, { type, revisions, script }) => {
    for (const revision of revisions)
      expect(convertRoutineToCommand(routine, task, scenes, type, revision), revision).toBe(script);
  });
});

it('a routine for 06:30 is sent as 04:30 if the device’s clock is in UTC, two hours behind the home', () => {
  const routineForLateClock = { ...routine, clockLag: 120 };
  const olderLamp = ['light', '1'] as const;
  expect(convertRoutineToCommand(routineForLateClock, switchLampOn, scenes, ...olderLamp)).toBe(
    'C 30 4 * * 0,1,2,3,4,5,6;s 1;',
  );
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
