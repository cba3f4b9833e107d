import { afterEach, expect, test, vi } from 'vitest';
import type { AirPuvraTask, LampTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand, convertTimerToCommand } from './convertSchedule';
import type { RoutineTime } from './scheduleLine';

const effects = [
  { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' },
  { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' },
];
const lampAt50 = { lampTask: { power: true, brightness: 50, sceneId: 0 } };
const workdays: RoutineTime = { type: 'FIXED_TIME', dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 };

/** Sets the phone's offset from UTC, in minutes. */
const travelTo = (offset: number) =>
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(offset === 0 ? 0 : -offset);

afterEach(() => {
  vi.restoreAllMocks();
});

const convertTask = (task: object, type: string, revision?: string) =>
  convertTimerToCommand({ duration: 1000 }, task, effects, type, revision).replace('R 1;', '');

const lamp = (lampTask: LampTask) => ({ lampTask });
const vacuum = (vacuumCleanerTask: VacuumCleanerTask) => ({ vacuumCleanerTask });
const purifier = (task: Partial<AirPuvraTask>) => ({
  airPuvraTask: { power: true, sceneId: 0, runningModeActive: false, powerOffOption: false, ...task },
});
const scene = lamp({ power: true, brightness: 50, sceneId: 105 });
const unknownScene = lamp({ power: true, brightness: 0, sceneId: 199 });

test.each([
  ['light', '1', lampAt50, 's 1;gbr 127 500;p 500;'],
  ['light', '3', lamp({ power: false, brightness: 0, sceneId: 0 }), 's 0;'],
  ['light', '0', scene, 's 1;5ch 1 2 3 4 5 6 7;p 8;l 2;'],
  ['light', '2', scene, 's 1;gbr 127 500;p 500;5ch 1 2 3 4 5 6 7;p 8;l 3;'],
  ['light', undefined, unknownScene, 's 1;l 1;'],
  ['constructor', '2', scene, 's 1;5ch 1 2 3 4 5 6 7;p 8;l 2;'],
  ['light', '1', {}, ''],
  ['vacuumrobot', '1', vacuum({ dock: true }), 'w 9;'],
  ['vacuumrobot', '1', vacuum({ start: true, mode: 3, suctionPower: 2, beeping: true }), 's 1;w 3;sp 2;b 1;'],
  ['vacuumrobot', '3', vacuum({ start: false }), 's 0;'],
  ['airpurifier', '3', purifier({ duration: 10 }), 'rm 1 10;p 600000;'],
  [
    'airpurifier',
    '3',
    purifier({ runningModeActive: true, runningMode: 5, duration: 30, sceneId: 201, powerOffOption: true }),
    'rm 5 30;p 1800000;rm 0 0;',
  ],
  [
    'airpurifier',
    '3',
    purifier({ runningModeActive: true, runningMode: 5, powerOffOption: true }),
    'rm 0 0;',
  ],
  ['airpurifier', '3', purifier({ sceneId: 201, duration: 10, runningMode: 5 }), 'rm 7 7;p 420000;'],
  ['airpurifier', '3', purifier({ power: false, duration: 10 }), 'rm 0 0;'],
  ['airpurifier', '3', {}, 'rm 0 0;'],
  ['fishFeeder', '1', { fishFeederTask: { feedAmount: 2 } }, 'fq 2;'],
])('converts the task of a %s of revision %s', (type, revision, task, text) => {
  expect(convertTask(task, type, revision)).toBe(text);
});

test('timers are in seconds, and fountains have no schedules', () => {
  expect(
    convertTimerToCommand({ duration: 300_000 }, lamp({ power: false, brightness: 0, sceneId: 0 }), []),
  ).toBe('R 300;s 0;');
  expect(convertTimerToCommand({ duration: 300_000 }, lampAt50, [], 'drinu')).toBe('');
  expect(convertRoutineToCommand(workdays, lampAt50, [], 'drinu')).toBe('');
});

test('lamps use UTC or local time depending on their board, vacuums UTC, purifiers local time', () => {
  travelTo(120);
  const line = (type: string, revision?: string) =>
    convertRoutineToCommand(workdays, {}, [], type, revision).split(';')[0];
  expect(convertRoutineToCommand(workdays, lampAt50, [], 'light', '3')).toBe(
    'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;',
  );
  expect([line('light'), line('light', '2')]).toEqual(['C 30 4 * * 0,1,2,3,4', 'C 30 6 * * 0,1,2,3,4']);
  expect([line('vacuumrobot', '1'), line('vacuumrobot', '3')]).toEqual(Array(2).fill('C 30 4 * * 0,1,2,3,4'));
  expect([line('airpurifier', '1'), line('airpurifier', '3')]).toEqual(Array(2).fill('C 30 6 * * 0,1,2,3,4'));
});

test.each([
  // East of UTC, early routines run on the previous day in UTC. West of it, late routines run on the next day.
  [120, [3, 1], 1, 59, 'C 59 23 * * 1,6'],
  [120, [1], 2, 0, 'C 0 0 * * 0'],
  [0, [1, 2, 3, 4, 5, 6, 7], 2, 0, 'C 0 2 * * 0,1,2,3,4,5,6'],
  [330, [1], 5, 15, 'C 45 23 * * 6'],
  [-300, [1], 8, 0, 'C 0 13 * * 0'],
  [-300, [7], 20, 0, 'C 0 1 * * 0'],
  [-210, [1], 20, 45, 'C 15 0 * * 1'],
])(
  'on a phone %i minutes ahead of UTC, converts the days %j at %i:%i to UTC',
  (offset, dayOfWeek, hour, minute, line) => {
    travelTo(offset);
    expect(convertRoutineToCommand({ type: 'FIXED_TIME', dayOfWeek, hour, minute }, {}, [])).toBe(`${line};`);
  },
);

test('converts routines that begin on a date', () => {
  travelTo(120);
  const from = { type: 'START_TIME', hour: 1, minute: 5, startDate: 1_700_000_000_600 };
  const local = (more: object) =>
    convertRoutineToCommand({ ...from, dayOfWeek: [], ...more }, {}, [], 'light', '2');
  expect(local({})).toBe('Cd 1700000001 0 5 1 * *;');
  expect(local({ dayOfWeek: [1, 2, 3, 4, 5, 6, 7] })).toBe('Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6;');
  expect(local({ dayOfWeek: [2], dayValueWithInterval: '*/3' })).toBe('Cd 1700000001 0 5 1 */3 * 1;');
  expect(local({ dayValueWithInterval: '*/3' })).toBe('Cd 1700000001 0 5 1 */3 * *;');
  expect(convertRoutineToCommand({ ...from, dayOfWeek: [1] }, {}, [])).toBe('Cd 1700000001 0 5 23 * * 6;');
});

test('a routine of an unknown type is converted to its task alone', () => {
  expect(convertRoutineToCommand({ ...workdays, type: 'ELSE' }, lampAt50, [])).toBe('s 1;gbr 127 500;p 500;');
});

test('logs conversions only if their scope is selected', () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => {});
  convertRoutineToCommand(workdays, lampAt50, []);
  expect(print).not.toHaveBeenCalled();
  setLoggingScope([LoggingScope.LIBRARY]);
  convertRoutineToCommand(workdays, lampAt50, []);
  setLoggingScope([LoggingScope.ROUTINE]);
  expect(print).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
});
