import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

// A trait is something that a product can do, such as fading. Its message key is the name of its field in messages to and
// from a device. Rooms use the configuration of one of their lamps.

const whiteLamp = getLocalConfigByProductId(ProductIds.E27);
const noConfig = undefined;

// If there is no key, the result is "" for a lamp, and undefined for a room.
it.each([
  [
    'the colour temperature has no key without a configuration',
    {
      trait: 'color-temperature',
      lamp: 'temperature',
      lampWithoutConfig: '',
      room: 'temperature',
      roomWithoutConfig: undefined,
    },
  ],
  [
    'fading has a key without a configuration for devices, but not for rooms',
    { trait: 'fade', lamp: 'fade', lampWithoutConfig: 'fade', room: 'fade', roomWithoutConfig: undefined },
  ],
  [
    'the length detection, which white lamps don’t have, has a key for devices, but not for rooms',
    {
      trait: 'length_detection',
      lamp: 'length_detection',
      lampWithoutConfig: 'length_detection',
      room: undefined,
      roomWithoutConfig: undefined,
    },
  ],
  [
    'the playing scene has a key without a configuration, even for rooms',
    {
      trait: 'activeScene',
      lamp: 'active_scene',
      lampWithoutConfig: 'active_scene',
      room: 'active_scene',
      roomWithoutConfig: 'active_scene',
    },
  ],
])('%s', (_, { trait, ...keys }) => {
  const traitId = `@core/traits/${trait}`;
  expect({
    lamp: getMessageKey(whiteLamp, traitId),
    lampWithoutConfig: getMessageKey(noConfig, traitId),
    room: getGroupMessageKey(whiteLamp, traitId),
    roomWithoutConfig: getGroupMessageKey(noConfig, traitId),
  }).toEqual(keys);
});
