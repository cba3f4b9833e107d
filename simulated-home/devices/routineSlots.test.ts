import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { HomeClock } from '../clock.ts';
import { RoutineSlots, type StoredSlot } from './routineSlots.ts';

/*
 * A device stores each script in a slot. A script can start with the time at which it runs. These tests use:
 *
 *     C 30 6 * * *;   runs every day at 6:30
 *     R 300;          runs once, in 300 seconds
 *     s 1;  s 0;      switches on or off
 *     p 1000;         waits for 1000 milliseconds
 *     l 0;            goes back to the first command
 *
 * The current scene is in slot 0. Routines and countdowns can have any other number, such as 201.
 */

const DAY = 24 * 3_600_000;

const EVERY_MORNING = 'C 30 6 * * *;s 1;';
/** Shows a colour, which one doesn't matter here. */
const LIGHT = '5ch 1 1 1 1 1 1 1;';

const success = { type: 'success' };

let clock: HomeClock;
let slots: RoutineSlots;
let stored: StoredSlot[];
/** The commands that the device has run, and the scenes that have started and ended. */
let events: string[];

beforeEach(() => {
  clock = new HomeClock();
  stored = [];
  events = [];
  slots = openSlots();
});
afterEach(() => clock.stop());

describe('the two slots for routines and countdowns', () => {
  it('take no third script', () => {
    expect(put('201', EVERY_MORNING)).toEqual(success);
    expect(put('5', 'R 300;s 0;')).toEqual(success);

    expect(put('202', EVERY_MORNING)).toEqual({ type: 'error', error: 'No routine slots left' });
  });

  it('are not needed for the current scene, or for a new version of a routine', () => {
    put('201', EVERY_MORNING);
    put('202', EVERY_MORNING);

    expect(put('0', LIGHT, { scene: '100' })).toEqual(success);
    expect(put('202', 'C 45 6 * * *;s 1;')).toEqual(success);

    expect(slots.handle({ action: 'count' })).toEqual({ type: 'slot_count', used: 2, max: 2 });
  });

  it('are listed with the id -1 while they are free', () => {
    expect(listIds()).toEqual([-1, -1]);

    put('0', LIGHT, { scene: '100' });
    put('201', EVERY_MORNING);

    expect(listIds().sort()).toEqual([-1, 0, 201]);
  });

  it('are free again after a deletion', () => {
    put('201', EVERY_MORNING);

    expect(slots.handle({ action: 'delete', id: '201' })).toEqual(success);

    expect(listIds()).toEqual([-1, -1]);
    expect(slots.handle({ action: 'delete', id: '201' })).toEqual({
      type: 'error',
      error: 'No routine with id 201',
    });
  });
});

it('a countdown survives a restart, runs once and frees its slot', () => {
  put('5', 'R 300;s 1;p 500;s 0;');
  clock.advance(200_000);
  restart();

  clock.advance(99_000);
  expect(events).toEqual([]);

  clock.advance(1000);
  expect(events).toEqual(['s 1']);

  clock.advance(500);
  expect(events).toEqual(['s 1', 's 0']);
  expect(listIds()).toEqual([-1, -1]);
});

it('a daily routine runs every day until it is deleted', () => {
  put('201', EVERY_MORNING);
  clock.advance(3 * DAY);
  expect(events).toEqual(['s 1', 's 1', 's 1']);

  slots.handle({ action: 'delete', id: '201' });
  clock.advance(DAY);

  expect(events).toEqual(['s 1', 's 1', 's 1']);
});

describe('a scene', () => {
  it('plays its phases and ends', () => {
    // A purifier runs in mode 7 for 7 minutes, then in mode 3 for 3 minutes.
    runScene('201', 'rm 7 7;p 420000;rm 3 3;p 180000;');

    clock.advance(420_000);
    clock.advance(180_000);

    expect(events).toEqual(['scene 201', 'rm 7 7', 'rm 3 3', 'scene ends']);
  });

  it('that repeats itself plays until it is stopped', () => {
    runScene('117', `${LIGHT}p 550;l 0;`);
    clock.advance(DAY);
    expect(events).not.toContain('scene ends');

    stopScene('117');

    expect(events.at(-1)).toBe('scene ends');
  });

  // After a restart, the device resumes the scene that its stored state names.
  it('ends at a restart if its slot has another scene by then', () => {
    runScene('100', 'p 60000;');
    put('0', 'p 60000;', { scene: '101' });
    restart();

    slots.resume('100');

    expect(events).toEqual(['scene 100', 'scene ends']);
  });
});

describe('a stop', () => {
  // The scene 204 switches the lamp off after a second, if it isn't stopped before.
  it.each([
    [
      'ends the scene that it names, even if a routine plays it',
      { slot: '201', stopped: '204', expected: ['scene 204', 'scene ends'] },
    ],
    [
      'ends no other scene in the same slot',
      { slot: '0', stopped: '205', expected: ['scene 204', 's 0', 'scene ends'] },
    ],
    [
      'ends any script in its slot if it names no scene',
      { slot: '0', stopped: undefined, expected: ['scene 204', 'scene ends'] },
    ],
  ])('%s', (_, { slot, stopped, expected }) => {
    put(slot, 'p 1000;s 0;', { scene: '204' });
    slots.handle({ action: 'start', id: slot });

    stopScene(stopped);

    clock.advance(1000);
    expect(events).toEqual(expected);
  });

  it('succeeds if nothing plays', () => {
    expect(stopScene('117')).toEqual(success);
  });
});

describe('a loop', () => {
  it('repeats its commands', () => {
    put('0', 's 1;p 1000;s 0;p 1000;l 0;');
    slots.handle({ action: 'start', id: '0' });

    clock.advance(4000);

    expect(events).toEqual(['s 1', 's 0', 's 1', 's 0', 's 1']);
  });

  it('without a pause runs only once, because it would never end', () => {
    put('0', 's 1;l 0;');

    slots.handle({ action: 'start', id: '0' });

    expect(events).toEqual(['s 1']);
  });
});

/** Opens the slots of a device that has started, with the routines that it has stored. */
const openSlots = () =>
  new RoutineSlots({
    clock,
    max: 2,
    utcOffset: () => 0,
    stored,
    run: ({ word, numbers }) => events.push([word, ...numbers].join(' ')),
    onScene: (scene) => events.push(scene === null ? 'scene ends' : `scene ${scene}`),
    onChange: (all) => {
      stored = all;
    },
  });

function restart() {
  slots.close();
  slots = openSlots();
}

const put = (id: string, commands: string, { scene = '' } = {}) =>
  slots.handle({ action: 'put', id, scene, commands });

const runScene = (scene: string, commands: string) =>
  slots.handle({ action: 'routine_run', id: '0', scene, commands });

const stopScene = (scene: string | undefined) => slots.handle({ action: 'routine_stop', id: '0', scene });

const listIds = () => (slots.handle({ action: 'list' }).routines as { id: number }[]).map(({ id }) => id);
