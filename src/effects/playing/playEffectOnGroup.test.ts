import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import {
  addLamp,
  addOldLamp,
  warmWhite as lampEffect,
  smoking as purifierEffect,
  stateRequestsTo,
} from '../testing/playingHome';
import { playOnGroup } from './testing/playOnGroup';

// In these tests, the phone reaches all devices over the home network.

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

describe('when an effect is played in a room with a lamp and an air purifier,', () => {
  let lamp: TestDevice;
  let purifier: TestDevice;

  beforeEach(() => {
    lamp = addLamp(home, 'lamp');
    purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  });

  it('an effect for lamps is sent only to the lamp', async () => {
    expect(await playOnGroup(home, [lamp, purifier], lampEffect)).toEqual({ acceptedBy: ['lamp'] });
    expect(lamp.received).toHaveLength(1);
    expect(purifier.received).toHaveLength(0);
  });

  it('an effect for purifiers is sent only to the purifier', async () => {
    expect(await playOnGroup(home, [lamp, purifier], purifierEffect)).toEqual({ acceptedBy: ['purifier'] });
    expect(lamp.received).toHaveLength(0);
    expect(purifier.received).toHaveLength(1);
  });
});

describe('when an effect is played in a room with lamps,', () => {
  it('a lamp is shown as on when it has accepted the effect', async () => {
    await playOnGroup(home, [addLamp(home, 'lamp')], lampEffect);
    expect(useDeviceStateStore.getState().deviceState.lamp?.status).toBe('on');
  });

  // Newer lamps could store and start the effect with one command, but then they would start before the old lamp.
  it('all lamps first store the effect and then start it if one of them has old firmware', async () => {
    const lamp = addLamp(home, 'lamp');
    const oldLamp = addOldLamp(home, 'old lamp');

    expect(await playOnGroup(home, [lamp, oldLamp], lampEffect)).toEqual({
      acceptedBy: ['lamp', 'old lamp'],
    });

    const storeThenStart = [{ action: 'put' }, { action: 'start' }];
    expect(lamp.received).toMatchObject(storeThenStart);
    expect(oldLamp.received).toMatchObject(storeThenStart);
  });

  // The app fetches the state of a lamp that hasn't answered a command.
  it('the state of a lamp is fetched only once, even if the lamp answers neither of two commands', async () => {
    const lamp = addLamp(home, 'lamp');
    const silentLamp = addOldLamp(home, 'silent lamp');
    silentLamp.ignore();

    expect(await playOnGroup(home, [lamp, silentLamp], lampEffect)).toEqual({ acceptedBy: ['lamp'] });

    expect(silentLamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
    expect(stateRequestsTo(silentLamp)).toHaveLength(1);
  });
});
