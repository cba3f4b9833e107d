import { afterEach, beforeEach, expect, test } from 'vitest';
import { HomeClock } from '../clock.ts';
import { RoutineSlots, type StoredSlot } from './routineSlots.ts';

let clock: HomeClock;
let events: string[];
let stored: StoredSlot[];
let slots: RoutineSlots;

function open(max = 2) {
  slots = new RoutineSlots({
    clock,
    max,
    utcOffset: () => 0,
    stored,
    run: ({ word, numbers }) => events.push([word, ...numbers].join(' ')),
    onScene: (scene) => events.push(scene === null ? 'scene ends' : `scene ${scene}`),
    onChange: (all) => {
      stored = all;
    },
  });
}
const put = (id: string, commands: string, scene = '') =>
  slots.handle({ action: 'put', id, scene, commands });
const ids = () => (slots.handle({ action: 'list' }).routines as { id: number }[]).map(({ id }) => id);

beforeEach(() => {
  clock = new HomeClock();
  events = [];
  stored = [];
  open();
});
afterEach(() => clock.stop());

test('stores routines until all slots are taken, and the scene separately', () => {
  expect(ids()).toEqual([-1, -1]);
  expect(put('0', '5ch 1 1 1 1 1 1 1;', '100')).toEqual({ type: 'success' });
  expect(put('201', 'C 30 6 * * *;s 1;')).toEqual({ type: 'success' });
  expect(put('5', 'R 300;s 0;')).toEqual({ type: 'success' });
  expect(put('202', 'C 30 6 * * *;s 1;')).toEqual({ type: 'error', error: 'No routine slots left' });
  expect(put('201', 'C 45 6 * * *;s 1;')).toEqual({ type: 'success' });
  expect(slots.handle({ action: 'count' })).toEqual({ type: 'slot_count', used: 2, max: 2 });
  expect(slots.handle({ action: 'delete', id: '202' })).toEqual({
    type: 'error',
    error: 'No routine with id 202',
  });
  expect(slots.handle({ action: 'delete', id: '5' })).toEqual({ type: 'success' });
  expect(ids().sort()).toEqual([-1, 0, 201]);
});

test('a countdown survives a restart, runs once and frees its slot', () => {
  put('5', 'R 300;s 1;gbr 127 500;p 500;s 0;');
  clock.advance(200_000);
  slots.close();
  open();
  clock.advance(99_000);
  expect(events).toEqual([]);
  clock.advance(1000);
  expect(events).toEqual(['s 1', 'gbr 127 500']);
  clock.advance(500);
  expect(events.at(-1)).toBe('s 0');
  expect(ids()).toEqual([-1, -1]);
});

test('a daily routine runs every day until it is deleted', () => {
  put('201', 'C 30 6 * * *;s 1;');
  clock.advance(3 * 86_400_000);
  expect(events).toEqual(['s 1', 's 1', 's 1']);
  slots.handle({ action: 'delete', id: '201' });
  clock.advance(86_400_000);
  expect(events).toHaveLength(3);
});

test('a scenario plays its phases and ends; an endless effect plays until it is stopped', () => {
  const run = (scene: string, commands: string) =>
    slots.handle({ action: 'routine_run', id: '0', scene, commands });
  const stop = () => slots.handle({ action: 'routine_stop', id: '0', scene: '117' });
  expect(stop()).toEqual({ type: 'success' });
  run('201', 'rm 7 7;p 420000;rm 3 3;p 180000;');
  clock.advance(420_000);
  clock.advance(180_000);
  expect(events.splice(0)).toEqual(['scene 201', 'rm 7 7', 'rm 3 3', 'scene ends']);

  run('117', '5ch 1 1 1 1 1 1 132;p 550;l 0;');
  clock.advance(86_400_000);
  expect(events).not.toContain('scene ends');
  stop();
  expect(events.at(-1)).toBe('scene ends');
});

test.each([
  ['the scene that it names, even if a routine plays it', '201', '204', true],
  ['no other scene in the same slot', '0', '205', false],
  ['any script in its slot if it names no scene', '0', undefined, true],
])('a stop ends %s', (_, id, scene, ends) => {
  put(id, 'p 1000;s 0;', '204');
  slots.handle({ action: 'start', id });
  slots.handle({ action: 'routine_stop', id: '0', scene });
  clock.advance(1000);
  expect(events.includes('s 0')).toBe(!ends);
});

test('a scene continues after a restart, but ends if its slot has another scene by then', () => {
  put('201', 'C 30 6 * * *;p 60000;', '100');
  slots.resume('100');
  put('201', 'C 30 6 * * *;p 60000;', '101');
  slots.close();
  open();
  slots.resume('100');
  expect(events).toEqual(['scene 100', 'scene ends']);
});

test('a loop repeats its commands, and does not hang without a pause', () => {
  put('0', 's 1;p 1000;s 0;p 1000;l 0;');
  slots.handle({ action: 'start', id: '0' });
  clock.advance(4000);
  expect(events).toEqual(['s 1', 's 0', 's 1', 's 0', 's 1']);
  put('0', 's 1;l 0;');
  slots.handle({ action: 'start', id: '0' });
});
