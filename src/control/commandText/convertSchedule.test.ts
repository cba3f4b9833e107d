import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

// The app converts a routine or timer to a script, which its device stores: first the time, and then what to do.

const scenes = [{ id: 105, label: '', colors: [], commands: 'p 8;' }];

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

describe('the script of a routine for every day fits', () => {
  // Both mean 06:30 on every day. The first one is for devices whose clocks run in local time.
  const IN_LOCAL_TIME = 'C 30 6 * * *;';
  const IN_UTC = 'C 30 6 * * 0,1,2,3,4,5,6;';

  // Lamps repeat their scene, "p 8;", for ever: "l 2;" jumps back to command 2. Command 0 is the time, and command 1 is
  // "s 1;", which switches the lamp on.
  const FOR_OLDER_LAMPS = `${IN_UTC}s 1;p 8;l 2;`;
  // Newer lamps are dimmed before the scene, with "gbr 127 500;p 500;". They repeat this short pause together with the
  // scene, which does no harm.
  const FOR_NEWER_LAMPS = `${IN_LOCAL_TIME}s 1;gbr 127 500;p 500;p 8;l 3;`;

  it.each<[string, { type: string; revision?: string; script: string }]>([
    ['a lamp of revision 1', { type: 'light', revision: '1', script: FOR_OLDER_LAMPS }],
    ['a lamp of revision 2', { type: 'light', revision: '2', script: FOR_NEWER_LAMPS }],
    ['a lamp of revision 3', { type: 'light', revision: '3', script: FOR_NEWER_LAMPS }],
    ['a lamp of an unknown revision', { type: 'light', script: FOR_OLDER_LAMPS }],
    // The revision only matters for lamps.
    ['an older vacuum', { type: 'vacuumrobot', revision: '1', script: `${IN_UTC}s 1;` }],
    ['a newer vacuum', { type: 'vacuumrobot', revision: '2', script: `${IN_UTC}s 1;` }],
    ['an air purifier', { type: 'airpurifier', revision: '1', script: `${IN_LOCAL_TIME}rm 0 0;` }],
    ['a fish feeder', { type: 'fishFeeder', script: `${IN_LOCAL_TIME}fq 2;` }],
    // Every JavaScript object has a "constructor", so a careless look-up would find it.
    ['a device of an unknown type', { type: 'constructor', revision: '2', script: FOR_OLDER_LAMPS }],
  ])('%s', (_, { type, revision, script }) => {
    expect(convertRoutineToCommand(routine, task, scenes, type, revision)).toBe(script);
  });
});

it('a script has the time that its device’s clock shows, which may be two hours behind', () => {
  const onMonday = { ...routine, dayOfWeek: [1], clockLag: 120 };
  expect(convertRoutineToCommand(onMonday, switchLampOn, scenes, 'light', '1')).toBe('C 30 4 * * 0;s 1;');
  expect(convertRoutineToCommand(onMonday, switchLampOn, scenes, 'light', '2')).toBe('C 30 4 * * 0;s 1;');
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

it('a conversion is only logged if a developer has switched that on', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => {
    log.mockRestore();
    setLoggingScope([LoggingScope.ROUTINE]); // the default
  });

  convertRoutineToCommand(routine, switchLampOn, scenes);
  expect(log).not.toHaveBeenCalled();

  setLoggingScope([LoggingScope.LIBRARY]);
  convertRoutineToCommand(routine, switchLampOn, scenes);
  expect(log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
});
