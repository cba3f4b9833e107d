import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

it.each([
  {
    traitId: '@core/traits/color-temperature',
    keys: { lamp: 'temperature', group: 'temperature', unknownProduct: '', unknownGroup: undefined },
  },
  {
    traitId: '@core/traits/fade',
    keys: { lamp: 'fade', group: 'fade', unknownProduct: 'fade', unknownGroup: undefined },
  },
  {
    traitId: '@core/traits/length_detection',
    keys: {
      lamp: 'length_detection',
      group: undefined,
      unknownProduct: 'length_detection',
      unknownGroup: undefined,
    },
  },
  {
    traitId: '@core/traits/activeScene',
    keys: {
      lamp: 'active_scene',
      group: 'active_scene',
      unknownProduct: 'active_scene',
      unknownGroup: 'active_scene',
    },
  },
])('finds the message key of the trait $traitId', ({ traitId, keys }) => {
  const lamp = getLocalConfigByProductId(ProductIds.E27);

  expect({
    lamp: getMessageKey(lamp, traitId),
    group: getGroupMessageKey(lamp, traitId),
    unknownProduct: getMessageKey(undefined, traitId),
    unknownGroup: getGroupMessageKey(undefined, traitId),
  }).toEqual(keys);
});
