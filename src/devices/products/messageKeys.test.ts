import { expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { getGroupMessageKey, getMessageKey } from './messageKeys';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

/*
 * A trait is something that a product can do, such as fading. Its message key is the name of the field that has the
 * trait's value in messages to and from a device. Some keys are fixed, and others are in the product's configuration.
 * Rooms use the configuration of one of their lamps, and have fewer fixed keys.
 */

it.each([
  ['color-temperature', { lamp: 'temperature', room: 'temperature' }],
  ['fade', { lamp: 'fade', room: 'fade' }],
  ['length_detection', { lamp: 'length_detection', room: undefined }], // white lamps don't have this trait
  ['activeScene', { lamp: 'active_scene', room: 'active_scene' }],
])('the message keys of white lamps and their rooms for the trait "%s"', (trait, keys) => {
  const whiteLamp = getLocalConfigByProductId(ProductIds.E27);
  expect({
    lamp: getMessageKey(whiteLamp, `@core/traits/${trait}`),
    room: getGroupMessageKey(whiteLamp, `@core/traits/${trait}`),
  }).toStrictEqual(keys);
});

it.each([
  ['color-temperature', { device: '', room: undefined }],
  ['fade', { device: 'fade', room: undefined }],
  ['length_detection', { device: 'length_detection', room: undefined }],
  ['activeScene', { device: 'active_scene', room: 'active_scene' }],
])('the fixed message keys, which need no configuration, for the trait "%s"', (trait, keys) => {
  expect({
    device: getMessageKey(undefined, `@core/traits/${trait}`),
    room: getGroupMessageKey(undefined, `@core/traits/${trait}`),
  }).toStrictEqual(keys);
});
