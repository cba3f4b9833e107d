import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import { addLamp, OLD_FIRMWARE, settle, smoking, warmWhite } from '../testing/playingHome';
import { playEffect } from './playEffect';

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

describe('the script that a device receives', () => {
  const oneCommand = { ...warmWhite, commands: '5ch 1 1 1 1 1 1 1;' };

  it.each([
    ['repeats a light effect', { effect: warmWhite, commands: '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;' }],
    ['doesn’t repeat a single command', { effect: oneCommand, commands: oneCommand.commands }],
    ['doesn’t repeat a scenario', { effect: smoking, commands: 'rm 7 7;p 420000;rm 3 3;p 180000;' }],
  ])('%s', async (_, { effect, commands }) => {
    const lamp = addLamp(home, 'lamp');

    expect(await play('lamp', effect)).toBe(true);

    const scene = String(effect.id);
    expect(lamp.received).toEqual([{ type: 'routine', action: 'routine_run', id: '0', scene, commands }]);
  });
});

describe('a lamp with old firmware', () => {
  it('stores the effect and then starts it', async () => {
    const lamp = addLamp(home, 'lamp', { firmwareVersion: OLD_FIRMWARE });

    expect(await play('lamp')).toBe(true);

    expect(lamp.received).toMatchObject([
      { action: 'put', id: '0' },
      { action: 'start', id: '0' },
    ]);
  });

  it('is not started if it hasn’t confirmed that it has stored the effect', async () => {
    const lamp = addLamp(home, 'lamp', { firmwareVersion: OLD_FIRMWARE });
    lamp.overrideAnswer = () => null;

    expect(await play('lamp')).toBe(false);

    expect(lamp.received).toMatchObject([{ action: 'put' }]);
    expect(lamp.request).toHaveBeenCalledOnce();
  });
});

it('fails for a device that doesn’t exist', async () => {
  expect(await play('removed lamp')).toBe(false);
});

describe('a local lamp', () => {
  it('is shown as on when it has accepted an effect', async () => {
    addLamp(home, 'lamp');

    await play('lamp');

    expect(isShownAsOn('lamp')).toBe(true);
  });

  it('is not shown as on if it doesn’t answer', async () => {
    const lamp = addLamp(home, 'lamp');
    lamp.overrideAnswer = () => null;

    await play('lamp');

    expect(isShownAsOn('lamp')).toBe(false);
  });

  it('is not shown as on if it was switched off in the meantime', async () => {
    addLamp(home, 'lamp');

    const played = playEffect('lamp', warmWhite, { sendCommand, fetchState });
    const neverDelivered = { deliver: () => new Promise<never>(() => {}) };
    void pendingCommandsOf('lamp').submit({ status: 'off' }, neverDelivered);
    await settle(home, played);

    expect(isShownAsOn('lamp')).toBe(false);
  });
});

/** Resolves to whether the device has accepted the effect. */
function play(localDeviceId: string, effect: Effect = warmWhite) {
  return settle(home, playEffect(localDeviceId, effect, { sendCommand, fetchState }));
}

function isShownAsOn(localDeviceId: string) {
  return useDeviceStateStore.getState().deviceState[localDeviceId]?.status === 'on';
}
