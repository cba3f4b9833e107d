import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do, such as fading. Its message key is the name of the field that has the
 * trait's value in messages to and from a device. Some keys are fixed, and others are in the product's configuration.
 * Rooms use the configuration of one of their lamps, and have fewer fixed keys.
 */

interface Row {
  trait: string;
  /** The key for a white lamp. */
  lamp: string;
  /** The key for a room with white lamps. */
  room: string | undefined;
  /** The key for a device of an unknown product, which has no configuration. */
  unknownDevice: string;
  unknownRoom: string | undefined;
}

it.each<[string, Row]>([
  [
    'the colour temperature is in the configuration',
    {
      trait: '@core/traits/color-temperature',
      lamp: 'temperature',
      room: 'temperature',
      unknownDevice: '',
      unknownRoom: undefined,
    },
  ],
  [
    'fading is fixed for devices, and in the configuration for rooms',
    {
      trait: '@core/traits/fade',
      lamp: 'fade',
      room: 'fade',
      unknownDevice: 'fade',
      unknownRoom: undefined,
    },
  ],
  [
    'the length detection, which white lamps don’t have, is fixed for devices, and missing for rooms',
    {
      trait: '@core/traits/length_detection',
      lamp: 'length_detection',
      room: undefined,
      unknownDevice: 'length_detection',
      unknownRoom: undefined,
    },
  ],
  [
    'the playing scene is fixed',
    {
      trait: '@core/traits/activeScene',
      lamp: 'active_scene',
      room: 'active_scene',
      unknownDevice: 'active_scene',
      unknownRoom: 'active_scene',
    },
  ],
])('the message key for %s', (_, { trait, ...keys }) => {
  const whiteLamp = getLocalConfigByProductId(ProductIds.E27);

  expect({
    lamp: getMessageKey(whiteLamp, trait),
    room: getGroupMessageKey(whiteLamp, trait),
    unknownDevice: getMessageKey(undefined, trait),
    unknownRoom: getGroupMessageKey(undefined, trait),
  }).toStrictEqual(keys);
});
