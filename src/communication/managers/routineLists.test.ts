import { beforeEach, describe, expect, it } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// The connection managers pass these lists from a client to the store, so the lamp needs a real connection.
describe('the list of routines that a lamp sends', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    lamp = home.addDevice('lamp');
    await home.startAndConnect();
  });

  const receiveList = (routines: { id: number }[]) =>
    home.connectionTo(lamp)!.client!.handleStateResponse({ type: 'routine_list', routines });

  it('is stored without the empty slots', () => {
    const emptySlot = { id: -1 };
    receiveList([emptySlot, { id: 201 }]);

    expect(home.recordOf(lamp)).toMatchObject({
      routineInfoList: [{ id: 201 }],
      routineInfoUpdatedAt: Date.now(),
    });
  });

  it('replaces the previous list', () => {
    receiveList([{ id: 201 }]);
    receiveList([]);

    expect(home.recordOf(lamp)).toMatchObject({ routineInfoList: [] });
  });
});
