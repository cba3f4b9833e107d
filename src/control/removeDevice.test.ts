import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

describe('a removed lamp', () => {
  let home: TestHome;
  let oldLamp: TestDevice;
  beforeEach(() => {
    home = openTestHome();
    oldLamp = home.addDevice('old');
    home.addDevice('other');
  });
  afterEach(() => home.close());

  it('is reset and disconnected if it is connected at home', async () => {
    home.connect(oldLamp, { type: 'local' });

    await removeOldLamp();

    expect(oldLamp.received).toEqual([{ type: 'factory_reset' }]);
    expect(useConnectionStore.getState().connections).not.toHaveProperty('old');
  });

  // In the cloud, the lamp may belong to somebody else by now.
  it('is not reset if it is connected through the cloud', async () => {
    home.connect(oldLamp, { type: 'cloud' });

    await removeOldLamp();

    expect(oldLamp.received).toEqual([]);
    expect(home.store.getState().devices).not.toHaveProperty('old');
  });

  it('leaves its room', async () => {
    addRoom('hall', ['old', 'other']);

    await removeOldLamp();

    expect(home.store.getState().rooms.list).toMatchObject([
      { id: 'hall', devices: [createWhiteLamp('other')] },
    ]);
  });

  it('leaves its groups, and a group without lamps is removed', async () => {
    addGroup('both', ['old', 'other']);
    addGroup('only-old', ['old']);

    await removeOldLamp();

    expect(home.store.getState().deviceGroups.list).toMatchObject([
      { id: 'both', devices: [createWhiteLamp('other')] },
    ]);
  });

  it('is mentioned nowhere in the app any more', async () => {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'old', state: { status: 'on' } });
    addRoom('hall', ['old', 'other']);
    addGroup('both', ['old', 'other']);
    addGroup('only-old', ['old']);

    await removeOldLamp();

    expectNoTraceOf('old', home);
  });

  async function removeOldLamp(): Promise<void> {
    removeDevice(home.record('old'));
    await home.untilAnswered();
  }

  function addRoom(id: string, lamps: string[]): void {
    const devices = lamps.map((lamp) => createWhiteLamp(lamp));
    home.store.dispatch(roomActions.addRoom({ id, name: id, icon: '', type: 'room', devices }));
  }

  function addGroup(name: string, lamps: string[]): void {
    const devices = lamps.map((lamp) => createWhiteLamp(lamp));
    home.store.dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices }));
  }
});
