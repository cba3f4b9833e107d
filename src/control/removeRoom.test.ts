import { afterEach, beforeEach, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { lampTask, wakeup } from './testing/schedules';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.addDevice('stairs-lamp', { name: 'Stairs' });
  home.addDevice('stove-lamp', { name: 'Stove' });
  home.addDevice('door-lamp', { name: 'Door' });
  addRoom('Kitchen', 'stove-lamp');
  addRoom('Hall', 'door-lamp');
});
afterEach(() => home.close());

const addRoom = (name: string, lamp: string) =>
  home.store.dispatch(
    roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices: [createWhiteLamp(lamp)] }),
  );

it('the tasks of a removed room keep its devices, and are named after them', () => {
  const allLamps = lampTask(['stairs-lamp', 'stove-lamp', 'door-lamp']);
  const bothRooms = { ...allLamps, name: 'Kitchen, Hall', rooms: ['Kitchen', 'Hall'] };
  const onlyHall = { ...allLamps, name: 'Hall', rooms: ['Hall'] };
  const withoutRoom = { ...lampTask(['stove-lamp']), name: 'as it was' };
  const { dispatch, getState } = home.store;
  dispatch(routineActions.addRoutine(wakeup([], { tasks: [bothRooms, withoutRoom] })));
  dispatch(timerActions.addTimer({ id: 1, name: '', duration: 1, tasks: [onlyHall] }));

  removeRoom('Hall');

  expect(getState().rooms.list.map(({ id }) => id)).toEqual(['Kitchen']);
  expect(getRoutines(getState())[0]!.tasks).toEqual([
    { ...allLamps, name: 'Kitchen, Stairs, Door', rooms: ['Kitchen'] },
    withoutRoom,
  ]);
  expect(getTimers(getState())[0]!.tasks).toEqual([{ ...allLamps, name: 'Stairs, Stove, Door', rooms: [] }]);
});
