import { afterEach, beforeEach, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import {
  addLamp,
  addOldLamp,
  warmWhite as lampEffect,
  smoking as purifierEffect,
  stateRequestsTo,
} from '../testing/playingHome';
import { playOnGroup } from './testing/playOnGroup';

// The user plays an effect on several devices. The phone reaches all of them over the home network.

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

it('an effect for lamps is sent only to lamps', async () => {
  const lamp = addLamp(home, 'lamp');
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

  const result = await playOnGroup(home, [lamp, purifier], lampEffect);

  expect(result).toEqual({ acceptedBy: ['lamp'] });
  expect(lamp.received).toHaveLength(1);
  expect(purifier.received).toEqual([]);
});

it('an effect for air purifiers is sent only to purifiers', async () => {
  const lamp = addLamp(home, 'lamp');
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

  const result = await playOnGroup(home, [lamp, purifier], purifierEffect);

  expect(result).toEqual({ acceptedBy: ['purifier'] });
  expect(lamp.received).toEqual([]);
  expect(purifier.received).toHaveLength(1);
});

it('a lamp is shown as on when it has accepted the effect', async () => {
  const lamp = addLamp(home, 'lamp');
  await playOnGroup(home, [lamp], lampEffect);
  expect(useDeviceStateStore.getState().deviceState.lamp?.status).toBe('on');
});

// New lamps could do both with one command, but then they would start before the old lamp.
it('if one lamp is old, all lamps first store the effect and then start it', async () => {
  const lamp = addLamp(home, 'lamp');
  const oldLamp = addOldLamp(home, 'old lamp');

  const result = await playOnGroup(home, [lamp, oldLamp], lampEffect);

  expect(result).toEqual({ acceptedBy: ['lamp', 'old lamp'] });
  expect(lamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
  expect(oldLamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
});

it('the state of a lamp that answers neither command is fetched once', async () => {
  const lamp = addLamp(home, 'lamp');
  const silentLamp = addOldLamp(home, 'silent lamp');
  silentLamp.ignore();

  const result = await playOnGroup(home, [lamp, silentLamp], lampEffect);

  expect(result).toEqual({ acceptedBy: ['lamp'] });
  expect(silentLamp.received).toMatchObject([{ action: 'put' }, { action: 'start' }]);
  expect(stateRequestsTo(silentLamp)).toHaveLength(1);
});
