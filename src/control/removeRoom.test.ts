import { expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { createRoom } from '#/devices/testing/records';
import { removeRoom } from './removeRoom';
import { openTestHome } from './testing/openTestHome';

// What becomes of the tasks in routines and timers is tested in `schedulesAfterRemoval.test.ts`.

it('a removed room disappears, and the others stay', () => {
  const home = openTestHome();
  home.store.dispatch(roomActions.setRooms([createRoom('lounge', []), createRoom('study', [])]));

  removeRoom('lounge');

  expect(home.store.getState().rooms.list).toMatchObject([{ id: 'study' }]);
});
