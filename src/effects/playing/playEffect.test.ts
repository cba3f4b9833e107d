import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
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

/** Plays an effect on a device. Returns whether the device has accepted it before the app gives up. */
async function play(deviceId: string, effect: Effect = warmWhite) {
  const result = playEffect(deviceId, effect, { sendCommand, fetchState });
  return (await waitForAnswerOrTimeout(home, result)) ? 'accepted' : 'failed';
}

const addPurifier = () => home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

it('a lamp gets an effect in a single command', async () => {
  const lamp = addLamp(home, 'lamp');
  await play('lamp', { ...warmWhite, id: 205, commands: 'p 500;' });
  expect(lamp.received).toEqual([
    { type: 'routine', action: 'routine_run', id: '0', scene: '205', commands: 'p 500;' },
  ]);
});

it('an air purifier gets a scene in a single command', async () => {
  const purifier = addPurifier();
  await play('purifier', { ...purifierScene, id: 201, commands: 'rm 7 10;' });
  expect(purifier.received).toEqual([
    { type: 'routine', action: 'routine_run', id: '0', scene: '201', commands: 'rm 7 10;' },
  ]);
});

describe('the script that a device gets', () => {
  const SET_LIGHT = '5ch 0 0 0 0 65535 65535 500;';
  const SET_FAN = 'rm 7 10;';
  const WAIT = 'p 1000;';
  const REPEAT = 'l 0;';

  it('repeats an effect with several commands', async () => {
    const effect = { ...warmWhite, commands: SET_LIGHT + WAIT };
    const script = await playAndReadScript(addLamp(home, 'lamp'), effect);
    expect(script).toBe(SET_LIGHT + WAIT + REPEAT);
  });

  it('doesn’t repeat a single command', async () => {
    const effect = { ...warmWhite, commands: SET_LIGHT };
    const script = await playAndReadScript(addLamp(home, 'lamp'), effect);
    expect(script).toBe(SET_LIGHT);
  });

  it('doesn’t repeat a scene for air purifiers', async () => {
    const scene = { ...purifierScene, commands: SET_FAN + WAIT };
    const script = await playAndReadScript(addPurifier(), scene);
    expect(script).toBe(SET_FAN + WAIT);
  });

  async function playAndReadScript({ device, received }: TestDevice, effect: Effect) {
    expect(await play(device.localDeviceId, effect)).toBe('accepted');
    const [command] = received as { commands: string }[];
    return command?.commands;
  }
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

  it('gets no start command if it doesn’t answer the first one', async () => {
    const lamp = addOldLamp(home, 'lamp');
    lamp.ignore();

    expect(await play('lamp')).toBe('failed');

    expect(lamp.received).toMatchObject([{ action: 'put' }]);
  });
});

it('the app fetches the state of a lamp that doesn’t answer', async () => {
  const lamp = addOldLamp(home, 'lamp');
  lamp.ignore();
  await play('lamp');
  expect(stateRequestsTo(lamp)).toHaveLength(1);
});

it('a lamp that was removed can’t play an effect', async () => {
  expect(await play('removed lamp')).toBe('failed');
});

describe('a lamp that isn’t shown as on', () => {
  let lamp: TestDevice;
  beforeEach(() => {
    lamp = addLamp(home, 'lamp');
    expect(isShownAsOn('lamp')).toBe(false);
  });

  it('is shown as on after it has accepted an effect', async () => {
    expect(await play('lamp')).toBe('accepted');
    expect(isShownAsOn('lamp')).toBe(true);
  });

  it('still isn’t shown as on if it doesn’t answer', async () => {
    lamp.ignore();
    expect(await play('lamp')).toBe('failed');
    expect(isShownAsOn('lamp')).toBe(false);
  });

  it('still isn’t shown as on if it accepts an effect while the user switches it off', async () => {
    const played = play('lamp');
    startSwitchingOff('lamp');
    expect(await played).toBe('accepted');
    expect(isShownAsOn('lamp')).toBe(false);
  });

  /** Switches a device off with a command that never arrives, and so stays pending. */
  function startSwitchingOff(deviceId: string) {
    const endlessDelivery = new Promise<never>(() => {});
    void pendingCommandsOf(deviceId).submit({ status: 'off' }, { deliver: () => endlessDelivery });
  }

  function isShownAsOn(deviceId: string) {
    return useDeviceStateStore.getState().deviceState[deviceId]?.status === 'on';
  }
});
