import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do. Its message key is the name of the field that has the trait's value in
 * messages to and from a device. Some traits have a fixed key, and the others have the key in the product's configuration.
 */

const COLOR_TEMPERATURE = '@core/traits/color-temperature';
const FADE = '@core/traits/fade';
const LENGTH_DETECTION = '@core/traits/length_detection';
const ACTIVE_SCENE = '@core/traits/activeScene';

// A room has no configuration of its own, so the app passes that of a lamp in the room.
describe('if the configuration is that of a white lamp, the message key', () => {
  const whiteLamp = getLocalConfigByProductId(ProductIds.E27);

  it.each([
    [
      'the colour temperature is the one in the configuration',
      COLOR_TEMPERATURE,
      { device: 'temperature', room: 'temperature' },
    ],
    ['the fade is the one in the configuration', FADE, { device: 'fade', room: 'fade' }],
    [
      'the length detection, which the lamp lacks, only exists for devices',
      LENGTH_DETECTION,
      { device: 'length_detection', room: undefined },
    ],
    ['the scene that plays always exists', ACTIVE_SCENE, { device: 'active_scene', room: 'active_scene' }],
  ])('of %s', (_, trait, expected) => {
    expect(getMessageKey(whiteLamp, trait)).toBe(expected.device);
    expect(getGroupMessageKey(whiteLamp, trait)).toBe(expected.room);
  });
});

// Without a configuration, only fixed keys are left: three for devices, and one for rooms.
describe('if the product is unknown, the message key', () => {
  const noConfiguration = undefined;

  it.each([
    ['the colour temperature doesn’t exist', COLOR_TEMPERATURE, { device: '', room: undefined }],
    ['the fade only exists for devices', FADE, { device: 'fade', room: undefined }],
    [
      'the length detection only exists for devices',
      LENGTH_DETECTION,
      { device: 'length_detection', room: undefined },
    ],
    ['the scene that plays always exists', ACTIVE_SCENE, { device: 'active_scene', room: 'active_scene' }],
  ])('of %s', (_, trait, expected) => {
    expect(getMessageKey(noConfiguration, trait)).toBe(expected.device);
    expect(getGroupMessageKey(noConfiguration, trait)).toBe(expected.room);
  });
});
