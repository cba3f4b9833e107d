import { afterEach, beforeEach, expect, it } from 'vitest';
import { removeRoom } from './removeRoom';
import { openHomeWithSchedules } from './testing/openHomeWithSchedules';

// Routines and timers consist of tasks. A task for a room also lists the lamps in that room.

let home: ReturnType<typeof openHomeWithSchedules>;
beforeEach(() => {
  home = openHomeWithSchedules();
  home.addLamp({ id: 'hall-lamp', name: 'Hall lamp' });
  home.addLamp({ id: 'stove-lamp', name: 'Stove lamp' });
  home.addRoom({ id: 'hall', name: 'Hall', lamp: 'hall-lamp' });
  home.addRoom({ id: 'kitchen', name: 'Kitchen', lamp: 'stove-lamp' });
});
afterEach(() => home.close());

it('a removed room disappears, and the others stay', () => {
  removeRoom('hall');

  expect(home.store.getState().rooms.list).toMatchObject([{ id: 'kitchen' }]);
});

it.each(['routine', 'timer'] as const)('a %s for a removed room keeps the lamp of this room', (kind) => {
  home.add(kind, [{ name: 'Hall', rooms: ['hall'], lamps: ['hall-lamp'] }]);

  removeRoom('hall');

  expect(home.tasksOf(kind)).toEqual([{ name: 'Hall lamp', lamps: ['hall-lamp'] }]);
});

it('a task for two rooms keeps the other room', () => {
  const lamps = ['stove-lamp', 'hall-lamp'];
  home.add('routine', [{ name: 'Kitchen, Hall', rooms: ['kitchen', 'hall'], lamps }]);

  removeRoom('hall');

  expect(home.tasksOf('routine')).toEqual([{ name: 'Kitchen, Hall lamp', rooms: ['kitchen'], lamps }]);
});

it('the other tasks of a routine keep their names', () => {
  const hallTask = { name: 'Hall', rooms: ['hall'], lamps: ['hall-lamp'] };
  const stoveTask = { name: 'Old stove lamp', lamps: ['stove-lamp'] }; // the lamp was renamed later
  home.add('routine', [hallTask, stoveTask]);

  removeRoom('hall');

  expect(home.tasksOf('routine')).toEqual([{ name: 'Hall lamp', lamps: ['hall-lamp'] }, stoveTask]);
});
