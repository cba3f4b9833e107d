import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';
import type { ConvertibleTask } from './taskText';
import { parseRoutine, readLine } from './testing/weeklyTimes';

// The app converts a routine or timer to a script, which its device stores: first the time, and then what to do.

const noScenes: [] = [];
const switchLampOn = { lampTask: { power: true, brightness: 0, sceneId: 0 } }; // "s 1;" in scripts

describe('in a home two hours ahead of UTC, the script of a routine', () => {
  beforeEach(() => {
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
  });
  afterEach(() => {
    vi.restoreAllMocks();
  });

  describe('has the time in UTC for', () => {
    it('lamps of the first hardware revision', () => {
      const script = convertRoutine('Tuesday 01:30', switchLampOn, { device: 'light', revision: '1' });
      expect(script).toEqual({ time: 'Monday 23:30', task: 's 1;' });
    });

    it.each(['1', '2', '3'])('vacuums of revision %s', (revision) => {
      const startVacuum = { vacuumCleanerTask: { start: true } }; // also "s 1;"
      const script = convertRoutine('Tuesday 01:30', startVacuum, { device: 'vacuumrobot', revision });
      expect(script).toEqual({ time: 'Monday 23:30', task: 's 1;' });
    });
  });

  describe('has the local time for', () => {
    it.each(['2', '3'])('lamps of revision %s', (revision) => {
      const script = convertRoutine('Tuesday 01:30', switchLampOn, { device: 'light', revision });
      expect(script).toEqual({ time: 'Tuesday 01:30', task: 's 1;' });
    });

    it.each(['1', '2', '3'])('air purifiers of revision %s', (revision) => {
      const off = { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false };
      const switchOff = { airPuvraTask: off }; // "rm 0 0;"
      const script = convertRoutine('Tuesday 01:30', switchOff, { device: 'airpurifier', revision });
      expect(script).toEqual({ time: 'Tuesday 01:30', task: 'rm 0 0;' });
    });

    it('fish feeders', () => {
      const giveTwoPortions = { fishFeederTask: { feedAmount: 2 } }; // "fq 2;"
      const script = convertRoutine('Tuesday 01:30', giveTwoPortions, { device: 'fishFeeder' });
      expect(script).toEqual({ time: 'Tuesday 01:30', task: 'fq 2;' });
    });
  });
});

it('a routine of an unknown type has a script without a time', () => {
  const unknownRoutine = { ...parseRoutine('Tuesday 01:30'), type: 'FROM_A_NEWER_APP' };
  expect(convertRoutineToCommand(unknownRoutine, switchLampOn, noScenes)).toBe('s 1;');
});

it('a timer counts down 300 seconds, and then switches its lamp on', () => {
  const timer = { duration: 300_000 };
  expect(convertTimerToCommand(timer, switchLampOn, noScenes)).toBe('R 300;s 1;');
});

it('pet fountains get neither routines nor timers', () => {
  const PET_FOUNTAIN = 'drinu'; // the name of this type in product configurations
  const routine = parseRoutine('Tuesday 01:30');
  const timer = { duration: 300_000 };
  expect(convertRoutineToCommand(routine, switchLampOn, noScenes, PET_FOUNTAIN)).toBe('');
  expect(convertTimerToCommand(timer, switchLampOn, noScenes, PET_FOUNTAIN)).toBe('');
});

/** Converts a weekly routine, and splits its script. `revision` is the hardware revision of the device. */
function convertRoutine(
  time: string,
  task: ConvertibleTask,
  { device, revision }: { device: string; revision?: string },
): { time: string; task: string } {
  const script = convertRoutineToCommand(parseRoutine(time), task, noScenes, device, revision);
  const end = script.indexOf(';');
  return { time: readLine(script.slice(0, end)), task: script.slice(end + 1) };
}
