import { beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { Effect } from '#/devices/effects/effect';
import { playEffect } from './playEffect';

// An effect is a script for lamps, such as "red, wait a second, blue, wait a second".

const RED = '5ch 65535 0 0 0 0 65535 500;';
const BLUE = '5ch 0 0 65535 0 0 65535 500;';
const WAIT = 'p 1000;';
const REPEAT = 'l 0;';
const red: Effect = { id: 150, label: 'Red', colors: [], commands: RED };
/** The message that plays an effect with the id 150, without its commands. */
const PLAY = { type: 'routine', action: 'routine_run', id: '0', scene: '150' };

const colourLamp = { productId: ProductIds.E27_RGB, firmwareVersion: 'V1.1.1.310' };
const lampWithOldFirmware = { ...colourLamp, firmwareVersion: 'V1.1.1.103' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});

/** Plays an effect on a device. Returns whether the device accepts it before the app gives up. */
async function play(deviceId: string, effect = red) {
  const isAccepted = playEffect(deviceId, effect, { sendCommand, fetchState });
  const LONGER_THAN_ALL_TIMEOUTS = 25_000;
  await home.pass(LONGER_THAN_ALL_TIMEOUTS);
  return { isAccepted: await isAccepted };
}

it('a lamp gets an effect in one message, and repeats it', async () => {
  const lamp = home.addDevice('lamp', colourLamp);
  expect(await play('lamp', { ...red, commands: RED + WAIT + BLUE + WAIT })).toEqual({ isAccepted: true });
  expect(lamp.received).toEqual([{ ...PLAY, commands: RED + WAIT + BLUE + WAIT + REPEAT }]);
});

it('a lamp doesn’t repeat an effect that is only one command', async () => {
  const lamp = home.addDevice('lamp', colourLamp);
  expect(await play('lamp', red)).toEqual({ isAccepted: true });
  expect(lamp.received).toEqual([{ ...PLAY, commands: RED }]);
});

it('an air purifier doesn’t repeat its programme, because that ends after some minutes', async () => {
  const GUST_MODE = 'rm 3 10;';
  const programme = { ...red, duration: 10, commands: GUST_MODE + WAIT };
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  expect(await play('purifier', programme)).toEqual({ isAccepted: true });
  expect(purifier.received).toEqual([{ ...PLAY, commands: GUST_MODE + WAIT }]);
});

describe('a lamp with old firmware', () => {
  it('gets two messages: one to store the effect, and one to start it', async () => {
    const lamp = home.addDevice('lamp', lampWithOldFirmware);
    expect(await play('lamp')).toEqual({ isAccepted: true });
    expect(lamp.received).toEqual([
      { type: 'routine', action: 'put', id: '0', scene: '150', commands: RED },
      { type: 'routine', action: 'start', id: '0' },
    ]);
  });

  it('gets only the first message if it doesn’t answer', async () => {
    const lamp = home.addDevice('lamp', lampWithOldFirmware);
    lamp.ignore();
    expect(await play('lamp')).toEqual({ isAccepted: false });
    expect(lamp.received).toMatchObject([{ action: 'put' }]);
  });
});

// An effect switches a lamp on. Many lamps don't report this, so the app shows them as on without a report.
describe('a lamp', () => {
  const getShownStatus = () => useDeviceStateStore.getState().deviceState.lamp?.status;

  it('is shown as on after it has accepted an effect', async () => {
    home.addDevice('lamp', colourLamp);
    expect(getShownStatus()).toBeUndefined();

    expect(await play('lamp')).toEqual({ isAccepted: true });
    expect(getShownStatus()).toBe('on');
  });

  it('isn’t shown as on, but asked for its state, if it doesn’t answer', async () => {
    const lamp = home.addDevice('lamp', colourLamp);
    lamp.ignore();

    expect(await play('lamp')).toEqual({ isAccepted: false });
    expect(getShownStatus()).toBeUndefined();
    expect(lamp.request).toHaveBeenCalledOnce();
  });

  it('isn’t shown as on if the user switches it off while the effect starts', async () => {
    home.addDevice('lamp', colourLamp);

    const outcome = play('lamp');
    const endlessDelivery = new Promise<never>(() => {});
    void pendingCommandsOf('lamp').submit({ status: 'off' }, { deliver: () => endlessDelivery });

    expect(await outcome).toEqual({ isAccepted: true });
    expect(getShownStatus()).not.toBe('on');
  });

  it('can’t play an effect after it was removed', async () => {
    expect(await play('removed lamp')).toEqual({ isAccepted: false });
  });
});
