import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import { addLamp, OLD_FIRMWARE, settle, smoking, warmWhite } from '../testing/playingHome';
import { type GroupPlayOperations, playEffectOnGroup } from './playEffectOnGroup';

let home: TestHome;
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

  it('a light effect only plays on the lamp', async () => {
    expect(await play([lamp, purifier], warmWhite)).toEqual(['lamp']);

    expect(lamp.received).toHaveLength(1);
    expect(purifier.received).toHaveLength(0);
  });

  it('a scenario only plays on the purifier', async () => {
    expect(await play([lamp, purifier], smoking)).toEqual(['purifier']);

    expect(lamp.received).toHaveLength(0);
    expect(purifier.received).toHaveLength(1);
  });
});

describe('if all lamps are at home', () => {
  it('they are shown as on when they have accepted the effect', async () => {
    await play([addLamp(home, 'lamp')], warmWhite);

    expect(useDeviceStateStore.getState().deviceState.lamp?.status).toBe('on');
  });

  it('they start together, even if one of them needs two commands', async () => {
    const lamp = addLamp(home, 'lamp');
    const oldLamp = addLamp(home, 'old lamp', { firmwareVersion: OLD_FIRMWARE });

    expect(await play([lamp, oldLamp], warmWhite)).toEqual(['lamp', 'old lamp']);

    const storeAndStart = [{ action: 'put' }, { action: 'start' }];
    expect(lamp.received).toMatchObject(storeAndStart);
    expect(oldLamp.received).toMatchObject(storeAndStart);
  });

  it('the state of a lamp that answers neither of two commands is fetched once', async () => {
    const lamp = addLamp(home, 'lamp');
    const silentLamp = addLamp(home, 'silent lamp', { firmwareVersion: OLD_FIRMWARE });
    silentLamp.overrideAnswer = () => null;

    expect(await play([lamp, silentLamp], warmWhite)).toEqual(['lamp']);

    expect(silentLamp.request).toHaveBeenCalledOnce();
  });
});

describe('if a lamp is connected through the cloud', () => {
  let cloudLamp: TestDevice;
  let localLamp: TestDevice;

  beforeEach(() => {
    cloudLamp = addLamp(home, 'cloud lamp', { cloudDeviceId: 'id of cloud lamp' });
    home.connect(cloudLamp, { type: 'cloud' });
    localLamp = addLamp(home, 'local lamp', { cloudDeviceId: 'id of local lamp' });
  });

  it('one request to the cloud starts all lamps that the cloud knows', async () => {
    const unknownToCloud = addLamp(home, 'new lamp');

    const accepted = await play([cloudLamp, localLamp, unknownToCloud], warmWhite);

    expect(accepted).toEqual(['cloud lamp', 'local lamp', 'new lamp']);
    const firstCommand = {
      type: 'routine',
      action: 'routine_run',
      id: '0',
      scene: String(warmWhite.id),
      commands: `${warmWhite.commands}l 0;`,
    };
    expect(sendGroupCommand).toHaveBeenCalledExactlyOnceWith([
      { id: 'id of cloud lamp', firstCommand },
      { id: 'id of local lamp', firstCommand },
    ]);
    expect(cloudLamp.received).toEqual([]);
    expect(localLamp.received).toEqual([]);
    expect(unknownToCloud.received).toHaveLength(1);
  });

  it('the lamps in that request are shown with the effect', async () => {
    await play([cloudLamp, localLamp, addLamp(home, 'new lamp')], warmWhite);

    const { deviceState } = useDeviceStateStore.getState();
    expect(deviceState['cloud lamp']?.active_scene).toBe(String(warmWhite.id));
    expect(deviceState['local lamp']?.active_scene).toBe(String(warmWhite.id));
    expect(deviceState['new lamp']?.active_scene).toBeUndefined();
  });

  it('the lamps at home still start if the request fails', async () => {
    sendGroupCommand.mockRejectedValue(new Error('Network Error'));

    expect(await play([cloudLamp, localLamp], warmWhite)).toEqual(['local lamp']);

    expectOnlyCloudLampFetched();
  });

  it('the state of a lamp that the cloud can’t reach is fetched', async () => {
    sendGroupCommand.mockResolvedValue({
      firstCommandResponse: [
        { deviceId: 'id of cloud lamp', msg: 'device is probably offline', connected: false },
        { deviceId: 'id of local lamp', type: 'success' },
      ],
    });

    expect(await play([cloudLamp, localLamp], warmWhite)).toEqual(['local lamp']);

    expectOnlyCloudLampFetched();
  });

  function expectOnlyCloudLampFetched() {
    expect(cloudLamp.request).toHaveBeenCalledOnce();
    expect(localLamp.request).not.toHaveBeenCalled();
  }
});

/** Resolves to the ids of the devices that have accepted the effect. */
function play(devices: TestDevice[], effect: typeof warmWhite) {
  const refs = devices.map(({ device }) => device);
  return settle(home, playEffectOnGroup(refs, effect, { sendCommand, fetchState, sendGroupCommand }));
}
