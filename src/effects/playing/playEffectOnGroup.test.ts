/*
 * Plays effects on groups of test devices and checks which ids come back as accepted, which
 * messages reach the devices, and whose state the app fetches. Commands pass through the real
 * `sendCommand` and `fetchState` into the test home, while the cloud request is a mock. The outer
 * `beforeEach` opens the home, a test adds devices to it, and `play` then starts the effect and
 * lets time pass. The first block covers local links, the second a group in which one connection
 * goes through the cloud.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';
import { type GroupPlayOperations, playEffectOnGroup } from './playEffectOnGroup';

// The user plays an effect on several devices. If the app needs the state of one, it calls `request` of its link.

const warmWhite = scenes.find(({ id }) => id === 100)!;
/**
 * The whole message expected by a lamp that can run an effect with one command. `scene` is the
 * effect's numeric id as a string, so 100 becomes '100'.
 */
const PLAY_WARM_WHITE = {
  type: 'routine',
  action: 'routine_run',
  id: '0',
  scene: '100',
  commands: '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;', // warm white, wait, repeat
};

/**
 * The firmware version decides how many commands a lamp needs: this one takes a single
 * `routine_run`, the older one below needs `put` and then `start`.
 */
const colourLamp = { productId: ProductIds.E27_RGB, firmwareVersion: 'V1.1.1.310' };
const lampWithOldFirmware = { ...colourLamp, firmwareVersion: 'V1.1.1.103' };

/** The request to the cloud. */
const sendGroupCommand = vi.fn<GroupPlayOperations['sendGroupCommand']>();

let home: TestHome;

// The mock is shared by the whole file, so a rejection or a call count left by one test would leak
// into the next. The default answer `{}` names no device as failed, which counts as success for
// the whole list.
beforeEach(() => {
  home = openTestHome();
  sendGroupCommand.mockReset().mockResolvedValue({});
});

/** Returns the ids of the devices that have accepted the effect before the app gives up. */
async function play(effect: Effect, devices: TestDevice[]) {
  const refs = devices.map(({ device }) => device);
  // Not awaited here: a silent device settles this promise only through timeouts, and those need
  // the time that `home.pass` lets go by.
  const acceptedBy = playEffectOnGroup(refs, effect, { sendCommand, fetchState, sendGroupCommand });
  const LONGER_THAN_ALL_TIMEOUTS = 25_000;
  await home.pass(LONGER_THAN_ALL_TIMEOUTS);
  return acceptedBy;
}

describe('if the phone reaches all devices over the home network,', () => {
  it('an effect for lamps is sent only to lamps', async () => {
    const lamp = home.addDevice('lamp', colourLamp);
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    // The purifier is filtered out before the commands are chosen, so it has no say in whether the
    // lamp gets `routine_run`.
    expect(await play(warmWhite, [lamp, purifier])).toEqual(['lamp']);

    expect(lamp.received).toEqual([PLAY_WARM_WHITE]);
    expect(purifier.received).toEqual([]);
  });

  it('an effect for air purifiers is sent only to purifiers', async () => {
    const lamp = home.addDevice('lamp', colourLamp);
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
    const smoking = scenes.find(({ label }) => label === 'smoking')!;

    expect(await play(smoking, [lamp, purifier])).toEqual(['purifier']);

    expect(lamp.received).toEqual([]);
    expect(purifier.received).toHaveLength(1);
  });

  it('a lamp is shown as on when it has accepted the effect', async () => {
    await play(warmWhite, [home.addDevice('lamp', colourLamp)]);
    expect(useDeviceStateStore.getState().deviceState.lamp?.status).toBe('on');
  });

  // New lamps could do both with one command, but then they would start before the old lamp.
  it('all lamps first store the effect and then start it if one of them has old firmware', async () => {
    const lamp = home.addDevice('lamp', colourLamp);
    const oldLamp = home.addDevice('old lamp', lampWithOldFirmware);

    expect(await play(warmWhite, [lamp, oldLamp])).toEqual(['lamp', 'old lamp']);

    // One command is used only if every lamp in the group supports it. The old lamp doesn't, so
    // the new one gets the pair as well. `toMatchObject` ignores the other fields but still
    // requires exactly two messages.
    expect(lamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
    expect(oldLamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
  });

  it('the state of a lamp that answers neither command is fetched once', async () => {
    const lamp = home.addDevice('lamp', colourLamp);
    const silentLamp = home.addDevice('silent lamp', lampWithOldFirmware);
    silentLamp.ignore();

    expect(await play(warmWhite, [lamp, silentLamp])).toEqual(['lamp']);

    // A failed `put` doesn't keep `start` from being sent to the group. The lamp therefore fails
    // twice, but failures are collected in a set of ids, which leads to one fetch.
    expect(silentLamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
    expect(silentLamp.request).toHaveBeenCalledOnce();
  });
});

// Then the cloud starts all lamps together. Only a new lamp, which the cloud doesn't know yet, is started by the phone.
describe('if the phone reaches one lamp only through the cloud,', () => {
  let distantLamp: TestDevice;
  let localLamp: TestDevice;
  let newLamp: TestDevice;

  // Runs after the outer `beforeEach`, so `home` is already open. The cloud connection of one lamp
  // is enough to switch the group to the cloud path; the other two keep their local links.
  beforeEach(() => {
    distantLamp = home.addDevice('distant lamp', {
      ...colourLamp,
      cloudDeviceId: 'cloud id of distant lamp',
    });
    home.setConnection('distant lamp', { type: 'cloud' });
    localLamp = home.addDevice('local lamp', { ...colourLamp, cloudDeviceId: 'cloud id of local lamp' });
    // Without a cloud id, the lamp is left out of the cloud request and goes to the local path.
    newLamp = home.addDevice('new lamp', { ...colourLamp, cloudDeviceId: undefined });
  });

  it('a single request to the cloud starts all lamps that it knows', async () => {
    expect(await play(warmWhite, [distantLamp, localLamp])).toEqual(['distant lamp', 'local lamp']);

    expect(sendGroupCommand).toHaveBeenCalledExactlyOnceWith([
      { id: 'cloud id of distant lamp', firstCommand: PLAY_WARM_WHITE },
      { id: 'cloud id of local lamp', firstCommand: PLAY_WARM_WHITE },
    ]);
    expect(distantLamp.received).toEqual([]);
    // The local lamp is reachable by phone, but a direct command on top of the cloud request would
    // start it separately from the distant one.
    expect(localLamp.received).toEqual([]);
  });

  it('the phone starts a new lamp', async () => {
    // The cloud and the phone work in parallel, but the result lists the lamps of the cloud first,
    // whichever finishes earlier.
    expect(await play(warmWhite, [distantLamp, newLamp])).toEqual(['distant lamp', 'new lamp']);

    expect(newLamp.received).toEqual([PLAY_WARM_WHITE]);
    expect(sendGroupCommand).toHaveBeenCalledExactlyOnceWith([
      { id: 'cloud id of distant lamp', firstCommand: PLAY_WARM_WHITE },
    ]);
  });

  it('the app shows the effect at once, but only on the lamps that the cloud starts', async () => {
    newLamp.ignore();

    await play(warmWhite, [distantLamp, localLamp, newLamp]);

    const { deviceState } = useDeviceStateStore.getState();
    // The scene is written to the store for the lamps in the cloud request before that request is
    // sent. The local path doesn't write it.
    expect(deviceState['distant lamp']?.active_scene).toBe('100');
    expect(deviceState['local lamp']?.active_scene).toBe('100');
    expect(deviceState['new lamp']?.active_scene).toBeUndefined(); // it hasn't answered the phone
  });

  // The app already shows the effect, so it has to fetch the actual state of a lamp that doesn't start.
  it('the phone starts the local lamp if the cloud fails, and fetches the distant lamp’s state', async () => {
    sendGroupCommand.mockRejectedValue(new Error('Network Error'));

    // A rejected request counts as a refusal by both lamps. The local lamp has a link to retry
    // over and accepts there; the distant one has none.
    expect(await play(warmWhite, [distantLamp, localLamp])).toEqual(['local lamp']);

    expect(localLamp.received).toEqual([PLAY_WARM_WHITE]);
    expect(distantLamp.request).toHaveBeenCalledOnce();
    // A lamp that is retried is exempt from the fetch, and this one then accepts the effect, so
    // its state needs no correction.
    expect(localLamp.request).not.toHaveBeenCalled();
  });

  it('only the distant lamp’s state is fetched if the cloud can’t reach that lamp', async () => {
    // The request itself succeeds here, and the answer tells the lamps apart by cloud id. The
    // result has to be translated back to local ids: 'cloud id of distant lamp' removes 'distant
    // lamp'.
    sendGroupCommand.mockResolvedValue({
      firstCommandResponse: [
        { deviceId: 'cloud id of distant lamp', msg: 'device is probably offline', connected: false },
        { deviceId: 'cloud id of local lamp', type: 'success' },
      ],
    });

    expect(await play(warmWhite, [distantLamp, localLamp])).toEqual(['local lamp']);

    expect(distantLamp.request).toHaveBeenCalledOnce();
    expect(localLamp.request).not.toHaveBeenCalled();
  });
});
