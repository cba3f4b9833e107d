import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do, such as fading. Its message key is the name of the field that has the
 * trait's value in messages to and from a device. Some keys are fixed, and others are in the product's configuration,
 * which the app doesn't have for unknown products. Rooms use the configuration of one of their lamps, and have fewer
 * fixed keys. If there is no key, the result is "" for a device, and undefined for a room.
 */
it.each([
  [
    'color-temperature',
    { whiteLamp: 'temperature', roomOfWhiteLamps: 'temperature', unknownDevice: '', unknownRoom: undefined },
  ],
  ['fade', { whiteLamp: 'fade', roomOfWhiteLamps: 'fade', unknownDevice: 'fade', unknownRoom: undefined }],
  [
    'length_detection', // white lamps don't have this trait
    {
      whiteLamp: 'length_detection',
      roomOfWhiteLamps: undefined,
      unknownDevice: 'length_detection',
      unknownRoom: undefined,
    },
  ],
  [
    'activeScene',
    {
      whiteLamp: 'active_scene',
      roomOfWhiteLamps: 'active_scene',
      unknownDevice: 'active_scene',
      unknownRoom: 'active_scene',
    },
  ],
])('the message keys for the trait "%s"', (name, keys) => {
  const trait = `@core/traits/${name}`;
  const whiteLamp = getLocalConfigByProductId(ProductIds.E27);
  expect({
    whiteLamp: getMessageKey(whiteLamp, trait),
    roomOfWhiteLamps: getGroupMessageKey(whiteLamp, trait),
    unknownDevice: getMessageKey(undefined, trait),
    unknownRoom: getGroupMessageKey(undefined, trait),
  }).toStrictEqual(keys);
});
