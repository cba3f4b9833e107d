import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

const { E27 } = ProductIds;

describe('the key of a trait in device messages', () => {
  const lamp = getLocalConfigByProductId(E27);

  it.each([
    ['color-temperature', 'temperature', 'temperature', '', undefined],
    ['fade', 'fade', 'fade', 'fade', undefined],
    ['length_detection', 'length_detection', undefined, 'length_detection', undefined],
    ['activeScene', 'active_scene', 'active_scene', 'active_scene', 'active_scene'],
  ])('%s: lamp %j, group %j; without a configuration %j and %j', (name, ...keys) => {
    const traitId = `@core/traits/${name}`;
    expect([
      getMessageKey(lamp, traitId),
      getGroupMessageKey(lamp, traitId),
      getMessageKey(undefined, traitId),
      getGroupMessageKey(undefined, traitId),
    ]).toEqual(keys);
  });
});
