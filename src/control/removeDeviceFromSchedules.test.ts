import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openHomeWithSchedules } from './testing/openHomeWithSchedules';

// Routines and timers consist of tasks. The app names each task after its rooms and lamps.

let home: ReturnType<typeof openHomeWithSchedules>;
beforeEach(() => {
  home = openHomeWithSchedules();
  home.addLamp({ id: 'sofa-lamp', name: 'Sofa' });
  home.addLamp({ id: 'desk-lamp', name: 'Desk' });
  home.addLamp({ id: 'window-lamp', name: 'Window' });
});
afterEach(() => home.close());

function removeSofaLamp(): void {
  removeDevice(home.record('sofa-lamp'));
  expectNoTraceOf('sofa-lamp', home);
}

describe.each(['routine', 'timer'] as const)('when the user removes the sofa lamp, a %s', (kind) => {
  it('for two lamps keeps the other lamp', () => {
    home.add(kind, [{ name: 'Sofa, Desk', lamps: ['sofa-lamp', 'desk-lamp'] }]);

    removeSofaLamp();

    expect(home.tasksOf(kind)).toEqual([{ name: 'Desk', lamps: ['desk-lamp'] }]);
  });

  it('only for the sofa lamp is removed', () => {
    home.add(kind, [{ name: 'Sofa', lamps: ['sofa-lamp'] }]);

    removeSofaLamp();

    expect(home.tasksOf(kind)).toBe('removed');
  });

  it('keeps an empty task if another task still has a lamp', () => {
    home.add(kind, [
      { name: 'Sofa', lamps: ['sofa-lamp'] },
      { name: 'Desk', lamps: ['desk-lamp'] },
    ]);

    removeSofaLamp();

    expect(home.tasksOf(kind)).toEqual([
      { name: '', lamps: [] }, // disappears when the user next edits the routine or timer
      { name: 'Desk', lamps: ['desk-lamp'] },
    ]);
  });
});

describe('when the user removes the only lamp in the lounge,', () => {
  it('a task for the lounge and two other lamps keeps the room and these lamps', () => {
    home.addRoom({ id: 'lounge', name: 'Lounge', lamp: 'sofa-lamp' });
    const task = { name: 'Lounge, Desk, Window', rooms: ['lounge'] };
    home.add('routine', [{ ...task, lamps: ['desk-lamp', 'sofa-lamp', 'window-lamp'] }]);

    removeSofaLamp();

    expect(home.tasksOf('routine')).toEqual([{ ...task, lamps: ['desk-lamp', 'window-lamp'] }]);
  });

  it('a task only for the lounge is still called "Lounge", although it has no lamps left', () => {
    home.addRoom({ id: 'lounge', name: 'Lounge', lamp: 'sofa-lamp' });
    const loungeTask = { name: 'Lounge', rooms: ['lounge'] };
    const deskTask = { name: 'Desk', lamps: ['desk-lamp'] };
    home.add('routine', [{ ...loungeTask, lamps: ['sofa-lamp'] }, deskTask]);

    removeSofaLamp();

    expect(home.tasksOf('routine')).toEqual([{ ...loungeTask, lamps: [] }, deskTask]);
  });
});
