import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import { REPEAT } from '#/devices/testing/scripts';
import { addLamp, addOldLamp, settle, smoking, warmWhite } from '../testing/playingHome';
import { playEffect } from './playEffect';

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

describe('the script that a device receives', () => {
  const singleCommand = { ...warmWhite, commands: '5ch 1 1 1 1 1 1 1;' };

  it.each([
    ['repeats an effect for lamps', { effect: warmWhite, commands: warmWhite.commands + REPEAT }],
    ['doesn’t repeat a single command', { effect: singleCommand, commands: singleCommand.commands }],
    ['doesn’t repeat a scene for air purifiers', { effect: smoking, commands: smoking.commands }],
  ])('%s', async (_, { effect, commands }) => {
    const device = addLamp(home, 'device');

    expect(await play('device', effect)).toBe('accepted');

    expect(device.received).toEqual([
      { type: 'routine', action: 'routine_run', id: '0', scene: String(effect.id), commands },
    ]);
  });
});

describe('a lamp with old firmware', () => {
  it('stores the effect first, and then starts it', async () => {
    const lamp = addOldLamp(home, 'lamp');
    expect(await play('lamp')).toBe('accepted');
    expect(lamp.received).toMatchObject([
      { action: 'put', id: '0' },
      { action: 'start', id: '0' },
    ]);
  });

  it('gets no start command if it doesn’t answer, and the app fetches its state', async () => {
    const lamp = addOldLamp(home, 'lamp');
    lamp.ignore();

    expect(await play('lamp')).toBe('failed');

    expect(lamp.received).toMatchObject([{ action: 'put' }]);
    expect(lamp.request).toHaveBeenCalledOnce(); // the app only calls `request` to fetch the state
  });
});

it('a lamp that was removed can’t play an effect', async () => {
  expect(await play('removed lamp')).toBe('failed');
});

describe('the app shows a lamp', () => {
  it('as on when the lamp has accepted an effect', async () => {
    addLamp(home, 'lamp');
    await play('lamp');
    expect(isShownAsOn('lamp')).toBe(true);
  });

  it('not as on if the lamp doesn’t answer', async () => {
    addLamp(home, 'lamp').ignore();
    await play('lamp');
    expect(isShownAsOn('lamp')).toBe(false);
  });

  it('not as on if the user has switched it off in the meantime', async () => {
    addLamp(home, 'lamp');
    const played = play('lamp');
    switchOff('lamp');
    await played;
    expect(isShownAsOn('lamp')).toBe(false);
  });
});

/** Plays an effect on a device, and waits until the device has accepted it or the app has given up. */
async function play(localDeviceId: string, effect: Effect = warmWhite) {
  const isAccepted = await settle(home, playEffect(localDeviceId, effect, { sendCommand, fetchState }));
  return isAccepted ? 'accepted' : 'failed';
}

/** Switches a device off with a command that is still on its way when the test ends. */
function switchOff(localDeviceId: string) {
  const endlessDelivery = new Promise<never>(() => {});
  void pendingCommandsOf(localDeviceId).submit({ status: 'off' }, { deliver: () => endlessDelivery });
}

function isShownAsOn(localDeviceId: string) {
  return useDeviceStateStore.getState().deviceState[localDeviceId]?.status === 'on';
}
