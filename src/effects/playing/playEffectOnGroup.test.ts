import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import { REPEAT } from '#/devices/testing/scripts';
import { addLamp, addOldLamp, smoking as purifierScene, settle, warmWhite } from '../testing/playingHome';
import { type GroupPlayOperations, playEffectOnGroup } from './playEffectOnGroup';

let home: TestHome;
/** Sends one request to the cloud, which passes commands on to several devices. */
const sendGroupCommand = vi.fn<GroupPlayOperations['sendGroupCommand']>();

beforeEach(() => {
  sendGroupCommand.mockReset().mockResolvedValue({});
  home = openTestHome();
});
afterEach(() => home.close());

describe('in a room with a lamp and an air purifier', () => {
  let lamp: TestDevice;
  let purifier: TestDevice;

  beforeEach(() => {
    lamp = addLamp(home, 'lamp');
    purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  });

  it('an effect for lamps only plays on the lamp', async () => {
    expect(await play([lamp, purifier], warmWhite)).toEqual(['lamp']);
    expect(lamp.received).toHaveLength(1);
    expect(purifier.received).toHaveLength(0);
  });

  it('a scene for purifiers only plays on the purifier', async () => {
    expect(await play([lamp, purifier], purifierScene)).toEqual(['purifier']);
    expect(lamp.received).toHaveLength(0);
    expect(purifier.received).toHaveLength(1);
  });
});

describe('if the phone reaches all lamps over the home network', () => {
  it('a lamp is shown as on when it has accepted the effect', async () => {
    await play([addLamp(home, 'lamp')], warmWhite);
    expect(useDeviceStateStore.getState().deviceState.lamp?.status).toBe('on');
  });

  it('all lamps store the effect before any of them starts, if one has old firmware', async () => {
    const lamp = addLamp(home, 'lamp');
    const oldLamp = addOldLamp(home, 'old lamp');

    expect(await play([lamp, oldLamp], warmWhite)).toEqual(['lamp', 'old lamp']);

    // The newer lamp could store and start the effect with one command, but then it would start too early.
    const storeThenStart = [{ action: 'put' }, { action: 'start' }];
    expect(lamp.received).toMatchObject(storeThenStart);
    expect(oldLamp.received).toMatchObject(storeThenStart);
  });

  it('the state of a lamp is fetched only once, even if it answers neither of two commands', async () => {
    const lamp = addLamp(home, 'lamp');
    const silentLamp = addOldLamp(home, 'silent lamp');
    silentLamp.ignore(); // all commands: the one that stores the effect, and the one that starts it

    expect(await play([lamp, silentLamp], warmWhite)).toEqual(['lamp']);

    expectStateFetchedOnce(silentLamp);
  });
});

describe('if the phone reaches one of the lamps only through the cloud', () => {
  let distantLamp: TestDevice;
  let nearLamp: TestDevice;

  beforeEach(() => {
    distantLamp = addLamp(home, 'distant lamp', { cloudDeviceId: 'cloud id of distant lamp' });
    home.connect(distantLamp, { type: 'cloud' });
    nearLamp = addLamp(home, 'near lamp', { cloudDeviceId: 'cloud id of near lamp' });
  });

  it('one request to the cloud starts all of them, so that they start together', async () => {
    expect(await play([distantLamp, nearLamp], warmWhite)).toEqual(['distant lamp', 'near lamp']);

    const firstCommand = {
      type: 'routine',
      action: 'routine_run',
      id: '0',
      scene: String(warmWhite.id),
      commands: warmWhite.commands + REPEAT, // lamps play an effect again and again
    };
    expect(sendGroupCommand).toHaveBeenCalledExactlyOnceWith([
      { id: 'cloud id of distant lamp', firstCommand },
      { id: 'cloud id of near lamp', firstCommand },
    ]);
    expect(distantLamp.received).toEqual([]);
    expect(nearLamp.received).toEqual([]);
  });

  it('a lamp that the cloud doesn’t know yet is started by the phone', async () => {
    const newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined });

    expect(await play([distantLamp, newLamp], warmWhite)).toEqual(['distant lamp', 'new lamp']);

    expect(sendGroupCommand.mock.lastCall![0]).toMatchObject([{ id: 'cloud id of distant lamp' }]);
    expect(newLamp.received).toHaveLength(1);
  });

  it('the app shows the effect on lamps that the cloud starts, before they report it', async () => {
    await play([distantLamp, nearLamp], warmWhite);

    expect(effectShownOn(distantLamp)).toBe(String(warmWhite.id));
    expect(effectShownOn(nearLamp)).toBe(String(warmWhite.id));
  });

  it('the app doesn’t show the effect on a lamp that the phone starts, until the lamp reports it', async () => {
    const newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined });

    expect(await play([distantLamp, newLamp], warmWhite)).toContain('new lamp');

    expect(effectShownOn(newLamp)).toBeUndefined();
  });

  it('the phone starts the lamps that it reaches if the request to the cloud fails', async () => {
    sendGroupCommand.mockRejectedValue(new Error('Network Error'));

    expect(await play([distantLamp, nearLamp], warmWhite)).toEqual(['near lamp']);

    expectStateFetchedOnce(distantLamp);
    expectStateNotFetched(nearLamp);
  });

  it('the state of a lamp that the cloud can’t reach is fetched', async () => {
    sendGroupCommand.mockResolvedValue({
      firstCommandResponse: [
        { deviceId: 'cloud id of distant lamp', msg: 'device is probably offline', connected: false },
        { deviceId: 'cloud id of near lamp', type: 'success' },
      ],
    });

    expect(await play([distantLamp, nearLamp], warmWhite)).toEqual(['near lamp']);

    expectStateFetchedOnce(distantLamp);
    expectStateNotFetched(nearLamp);
  });
});

/** Plays an effect on several devices, and resolves to the ids of those that have accepted it. */
function play(devices: TestDevice[], effect: typeof warmWhite) {
  const refs = devices.map(({ device }) => device);
  // Only the request to the cloud is replaced. The other two operations are the app's own.
  return settle(home, playEffectOnGroup(refs, effect, { sendCommand, fetchState, sendGroupCommand }));
}

function effectShownOn({ device }: TestDevice) {
  return useDeviceStateStore.getState().deviceState[device.localDeviceId]?.active_scene;
}

// The app only calls `request` to fetch the state. It sends commands in another way, which `received` lists.
function expectStateFetchedOnce(lamp: TestDevice) {
  expect(lamp.request).toHaveBeenCalledOnce();
}

function expectStateNotFetched(lamp: TestDevice) {
  expect(lamp.request).not.toHaveBeenCalled();
}
