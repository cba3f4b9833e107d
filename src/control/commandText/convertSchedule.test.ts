import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';

// The app converts a routine or timer to a script, which its device stores: first the time, and then what to do.

const routine = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5, 6, 7], hour: 6, minute: 30 };
const timer = { duration: 300_000 };
const switchLampOn = { lampTask: { power: true, brightness: 0, sceneId: 0 } };

// Both mean 06:30 on every day. Devices get the star if their clocks run in local time, and the list of all days if their
// clocks run in UTC.
const EVERY_DAY = 'C 30 6 * * *;';
const ON_ALL_DAYS = 'C 30 6 * * 0,1,2,3,4,5,6;';

// The scene is "p 8;", and lamps repeat it for ever. "l 2;" jumps back to command 2. Command 0 is the time, and command 1
// is "s 1;", which switches the lamp on.
describe('a routine that plays a scene at half brightness', () => {
  const scenes = [{ id: 105, label: '', colors: [], commands: 'p 8;' }];
  const playScene = { lampTask: { power: true, brightness: 50, sceneId: 105 } };

  it.each([
    ['a lamp of revision 1', { type: 'light', revision: '1' }],
    ['a lamp of an unknown revision', { type: 'light', revision: undefined }],
    // Every JavaScript object has a "constructor", so a careless look-up would find it.
    ['a device of an unknown type', { type: 'constructor', revision: '2' }],
  ])('keeps the scene’s own brightness on %s', (_, { type, revision }) => {
    const script = convertRoutineToCommand(routine, playScene, scenes, type, revision);
    expect(script).toBe(`${ON_ALL_DAYS}s 1;p 8;l 2;`);
  });

  // "gbr 127 500;p 500;" dims the lamp. The lamp repeats this short pause together with the scene, which does no harm.
  it.each(['2', '3'])('first dims a lamp of revision %s', (revision) => {
    const script = convertRoutineToCommand(routine, playScene, scenes, 'light', revision);
    expect(script).toBe(`${EVERY_DAY}s 1;gbr 127 500;p 500;p 8;l 3;`);
  });
});

it.each([
  // The revision only matters for lamps.
  [
    'a vacuum starts to clean, and gets a list of all days',
    { type: 'vacuumrobot', revision: '2', script: `${ON_ALL_DAYS}s 1;` },
  ],
  [
    'an air purifier is switched off, and gets a star for all days',
    { type: 'airpurifier', revision: '1', script: `${EVERY_DAY}rm 0 0;` },
  ],
  [
    'a fish feeder gives two portions, and gets a star for all days',
    { type: 'fishFeeder', revision: undefined, script: `${EVERY_DAY}fq 2;` },
  ],
])('in a daily routine, %s', (_, { type, revision, script }) => {
  const task = {
    vacuumCleanerTask: { start: true }, // "s 1;"
    airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false }, // "rm 0 0;"
    fishFeederTask: { feedAmount: 2 }, // "fq 2;"
  };
  expect(convertRoutineToCommand(routine, task, [], type, revision)).toBe(script);
});

it('a script has the time that its device’s clock shows, which may be two hours behind', () => {
  const onMonday = { ...routine, dayOfWeek: [1], clockLag: 120 };
  expect(convertRoutineToCommand(onMonday, switchLampOn, [])).toBe('C 30 4 * * 0;s 1;');
});

it('a routine of an unknown type has a script without a time', () => {
  const unknownRoutine = { ...routine, type: 'FROM_A_NEWER_APP' };
  expect(convertRoutineToCommand(unknownRoutine, switchLampOn, [])).toBe('s 1;');
});

it('a timer counts down 300 seconds, and then switches its lamp on', () => {
  expect(convertTimerToCommand(timer, switchLampOn, [])).toBe('R 300;s 1;');
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  expect(convertRoutineToCommand(routine, switchLampOn, [], PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(timer, switchLampOn, [], PET_FOUNTAIN)).toBe('');
});

it('a conversion is only logged if a developer has switched that on', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => {
    log.mockRestore();
    setLoggingScope([LoggingScope.ROUTINE]); // the default
  });

  convertRoutineToCommand(routine, switchLampOn, []);
  expect(log).not.toHaveBeenCalled();

  setLoggingScope([LoggingScope.LIBRARY]);
  convertRoutineToCommand(routine, switchLampOn, []);
  expect(log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
});
