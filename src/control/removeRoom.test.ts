import { afterEach, expect, test } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { lampTask, wakeup } from './testing/schedules';

let home: TestHome;
afterEach(() => home.close());

test('tasks keep the devices of a removed room, and list them by name', () => {
  home = openTestHome();
  const { dispatch, getState } = home.store;
  for (const name of ['Stairs', 'Stove', 'Door']) home.addDevice(name, { name });
  const room = (id: string, ...names: string[]) =>
    dispatch(
      roomActions.addRoom({
        id,
        name: id,
        icon: '',
        type: 'room',
        devices: names.map((localDeviceId) => ({ localDeviceId, productId: ProductIds.E27 })),
      }),
    );
  room('Kitchen', 'Stove');
  room('Hall', 'Door');
  const both = {
    ...lampTask(['Stairs', 'Stove', 'Door']),
    name: 'Kitchen, Hall',
    rooms: ['Kitchen', 'Hall'],
  };
  const other = { ...lampTask(['Stove']), name: 'as it was' };
  dispatch(routineActions.addRoutine(wakeup([], { tasks: [both, other] })));
  dispatch(timerActions.addTimer({ id: 1, name: '', duration: 1, tasks: [{ ...both, rooms: ['Hall'] }] }));

  removeRoom('Hall');

  expect(getState().rooms.list).toHaveLength(1);
  expect(getRoutines(getState())[0]!.tasks).toEqual([
    { ...both, name: 'Kitchen, Stairs, Door', rooms: ['Kitchen'] },
    other,
  ]);
  expect(getTimers(getState())[0]!.tasks).toMatchObject([{ name: 'Stairs, Stove, Door', rooms: [] }]);
});
