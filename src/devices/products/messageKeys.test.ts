import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do, such as fading. Its message key is the name of the field that has the
 * trait's value in messages to and from a device. Rooms use the configuration of one of their lamps. `unknownDevice`
 * and `unknownRoom` have no configuration. A missing key is "" for a device, and undefined for a room.
 */
it.each([
  [
    'the colour temperature has no key without a configuration',
    {
      trait: 'color-temperature',
      lamp: 'temperature',
      unknownDevice: '',
      room: 'temperature',
      unknownRoom: undefined,
    },
  ],
  [
    'fading has a key without a configuration for devices, but not for rooms',
    { trait: 'fade', lamp: 'fade', unknownDevice: 'fade', room: 'fade', unknownRoom: undefined },
  ],
  [
    'the length detection, which white lamps don’t have, has a key for devices, but not for rooms',
    {
      trait: 'length_detection',
      lamp: 'length_detection',
      unknownDevice: 'length_detection',
      room: undefined,
      unknownRoom: undefined,
    },
  ],
  [
    'the playing scene has a key without a configuration, even for rooms',
    {
      trait: 'activeScene',
      lamp: 'active_scene',
      unknownDevice: 'active_scene',
      room: 'active_scene',
      unknownRoom: 'active_scene',
    },
  ],
])('%s', (_, { trait, ...keys }) => {
  const traitId = `@core/traits/${trait}`;
  const whiteLamp = getLocalConfigByProductId(ProductIds.E27);
  expect({
    lamp: getMessageKey(whiteLamp, traitId),
    unknownDevice: getMessageKey(undefined, traitId),
    room: getGroupMessageKey(whiteLamp, traitId),
    unknownRoom: getGroupMessageKey(undefined, traitId),
  }).toStrictEqual(keys);
});
