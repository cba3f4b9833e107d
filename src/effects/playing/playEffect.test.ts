import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import {
  addLamp,
  addOldLamp,
  smoking as purifierScene,
  stateRequestsTo,
  waitForAnswerOrTimeout,
  warmWhite,
} from '../testing/playingHome';
import { playEffect } from './playEffect';

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

describe('the script that a device receives', () => {
  const twoCommands = '5ch 0 0 0 0 65535 65535 500;p 1000;'; // sets the light, and waits for a second
  const singleCommand = '5ch 1 1 1 1 1 1 1;'; // only sets the light

  it.each([
    [
      'repeats an effect with several commands', // "l 0;" makes the script start again
      { effect: { ...warmWhite, commands: twoCommands }, script: `${twoCommands}l 0;` },
    ],
    [
      'doesn’t repeat a single command',
      { effect: { ...warmWhite, commands: singleCommand }, script: singleCommand },
    ],
    ['doesn’t repeat a scene for air purifiers', { effect: purifierScene, script: purifierScene.commands }],
  ])('%s', async (_, { effect, script }) => {
    const device = addLamp(home, 'device');

    expect(await play('device', effect)).toBe('accepted');

    expect(device.received).toEqual([
      { type: 'routine', action: 'routine_run', id: '0', scene: String(effect.id), commands: script },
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

  describe('that doesn’t answer', () => {
    let lamp: TestDevice;
    beforeEach(async () => {
      lamp = addOldLamp(home, 'lamp');
      lamp.ignore();
      expect(await play('lamp')).toBe('failed');
    });

    it('gets no start command', () => {
      expect(lamp.received).toMatchObject([{ action: 'put' }]);
    });

    it('is asked for its actual state, because the app already shows the effect as playing', () => {
      expect(stateRequestsTo(lamp)).toHaveLength(1);
    });
  });
});

it('a lamp that was removed can’t play an effect', async () => {
  expect(await play('removed lamp')).toBe('failed');
});

describe('after the user has played an effect,', () => {
  it('the lamp is shown as on if it has accepted the effect', async () => {
    addLamp(home, 'lamp');
    await play('lamp');
    expect(isShownAsOn('lamp')).toBe(true);
  });

  it('the lamp isn’t shown as on if it doesn’t answer', async () => {
    addLamp(home, 'lamp').ignore();
    await play('lamp');
    expect(isShownAsOn('lamp')).toBe(false);
  });

  it('the lamp isn’t shown as on if the user has switched it off in the meantime', async () => {
    addLamp(home, 'lamp');
    const played = play('lamp');
    startSwitchingOff('lamp'); // still pending when the lamp accepts the effect
    await played;
    expect(isShownAsOn('lamp')).toBe(false);
  });
});

/** Plays an effect on a device, and waits until the device has accepted it or the app has given up. */
async function play(localDeviceId: string, effect: Effect = warmWhite) {
  const result = playEffect(localDeviceId, effect, { sendCommand, fetchState });
  const isAccepted = await waitForAnswerOrTimeout(home, result);
  return isAccepted ? 'accepted' : 'failed';
}

/** Switches a device off with a command that never arrives, and so stays pending. */
function startSwitchingOff(localDeviceId: string) {
  const endlessDelivery = new Promise<never>(() => {});
  void pendingCommandsOf(localDeviceId).submit({ status: 'off' }, { deliver: () => endlessDelivery });
}

function isShownAsOn(localDeviceId: string) {
  return useDeviceStateStore.getState().deviceState[localDeviceId]?.status === 'on';
}
