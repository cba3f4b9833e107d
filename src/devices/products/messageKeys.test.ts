import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do, such as fading. Its message key is the name of the field that has the
 * trait's value in messages to and from a device. Some keys are fixed, and others are in the product's configuration.
 */

const COLOR_TEMPERATURE = '@core/traits/color-temperature';
const FADING = '@core/traits/fade';
const LENGTH_DETECTION = '@core/traits/length_detection';
const PLAYING_SCENE = '@core/traits/activeScene';

const whiteLamp = getLocalConfigByProductId(ProductIds.E27);
const noConfiguration = undefined; // as for an unknown product

describe('the message key of a device', () => {
  it('comes from the configuration for the colour temperature', () => {
    expect(getMessageKey(whiteLamp, COLOR_TEMPERATURE)).toBe('temperature');
    expect(getMessageKey(noConfiguration, COLOR_TEMPERATURE)).toBe('');
  });

  it.each([
    ['fading', { trait: FADING, key: 'fade' }],
    ['the length detection', { trait: LENGTH_DETECTION, key: 'length_detection' }],
    ['the playing scene', { trait: PLAYING_SCENE, key: 'active_scene' }],
  ])('is fixed for %s, so it’s known without a configuration', (_, { trait, key }) => {
    expect(getMessageKey(whiteLamp, trait)).toBe(key);
    expect(getMessageKey(noConfiguration, trait)).toBe(key);
  });
});

// Rooms use the configuration of one of their lamps.
describe('the message key of a room with white lamps', () => {
  it.each([
    ['the colour temperature', { trait: COLOR_TEMPERATURE, key: 'temperature' }],
    ['fading', { trait: FADING, key: 'fade' }],
  ])('comes from the configuration for %s', (_, { trait, key }) => {
    expect(getGroupMessageKey(whiteLamp, trait)).toBe(key);
    expect(getGroupMessageKey(noConfiguration, trait)).toBeUndefined();
  });

  it('is missing for the length detection, because white lamps don’t have this trait', () => {
    expect(getGroupMessageKey(whiteLamp, LENGTH_DETECTION)).toBeUndefined();
    expect(getGroupMessageKey(noConfiguration, LENGTH_DETECTION)).toBeUndefined();
  });

  it('is fixed for the playing scene, so it’s known without a configuration', () => {
    expect(getGroupMessageKey(whiteLamp, PLAYING_SCENE)).toBe('active_scene');
    expect(getGroupMessageKey(noConfiguration, PLAYING_SCENE)).toBe('active_scene');
  });
});
