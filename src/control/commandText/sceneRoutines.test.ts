import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { convertRoutineToCommand } from './convertSchedule';

// The app converts a routine to a script, which the lamp stores. This routine plays a scene at half brightness, from
// Monday to Friday at 06:30. Lamps with older boards keep UTC, and can't dim a scene.

const SCENE = '5ch 1 2 3 4 5 6 7;p 8;';
// The last command, "l", repeats the scene.
const SCRIPT_FOR_OLDER_BOARD = `C 30 4 * * 0,1,2,3,4;s 1;${SCENE}l 2;`;
const SCRIPT_FOR_NEWER_BOARD = `C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;${SCENE}l 3;`;

beforeEach(() => {
  // In this time zone, 06:30 is 04:30 UTC.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
});
afterEach(() => {
  vi.restoreAllMocks();
});

function convertFor({ type, board }: { type: string; board?: string }): string {
  const routine = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 };
  const scene = { id: 105, label: '', colors: [], commands: SCENE };
  const task = { lampTask: { power: true, brightness: 50, sceneId: 105 } };
  return convertRoutineToCommand(routine, task, [scene], type, board);
}

it('a lamp with an older board gets the routine in UTC, and without its brightness', () => {
  expect(convertFor({ type: 'light', board: '1' })).toBe(SCRIPT_FOR_OLDER_BOARD);
});

it('a lamp with a newer board gets the routine in local time, and with its brightness', () => {
  expect(convertFor({ type: 'light', board: '2' })).toBe(SCRIPT_FOR_NEWER_BOARD);
});

it('an unknown board counts as an older one', () => {
  expect(convertFor({ type: 'light', board: undefined })).toBe(SCRIPT_FOR_OLDER_BOARD);
});

it('a device of an unknown type counts as a lamp with an older board', () => {
  const unknownType = 'constructor'; // Every JavaScript object has this key, so a careless look-up would find it.
  expect(convertFor({ type: unknownType, board: '2' })).toBe(SCRIPT_FOR_OLDER_BOARD);
});
