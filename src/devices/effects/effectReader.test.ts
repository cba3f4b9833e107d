import { expect, it } from 'vitest';
import type { Effect } from './effect';
import { getReadableEffect, repairEffects } from './effectReader';

/*
 * Other apps save effects in the same account. What they have added has to survive when this app saves the list, even if
 * this app can't use it.
 */

const mine: Effect = { id: 299, label: 'Mine', colors: ['#ff0000'], commands: '' };
const receive = (fields: object) => repairEffects([{ ...mine, ...fields }])[0]!;

it.each([
  ['loses empty values', { received: { duration: 0, icon: null, sound: null }, stored: {} }],
  ['has a number where another app saved a text', { received: { duration: '15' }, stored: { duration: 15 } }],
  ['keeps fields that this app doesn’t have', { received: { mood: 'calm' }, stored: { mood: 'calm' } }],
])('an effect from the cloud %s', (_, { received, stored }) => {
  const effect = receive(received);

  expect(effect).toEqual({ ...mine, ...stored });
  expect(getReadableEffect(effect)).toEqual(effect);
});

it('an effect keeps a sound that only another app can play', () => {
  const effect = receive({ sound: 'rain' }); // in this app, a sound is an object

  expect(effect).toEqual({ ...mine, sound: 'rain' });
  const withoutSound = getReadableEffect(effect);
  expect(withoutSound).toEqual(mine);
  expect(getReadableEffect(effect), 'another object would render components again').toBe(withoutSound);
});

it.each([
  ['no colours', { colors: undefined }],
  ['an invalid colour', { colors: [null] }],
  ['an invalid label', { label: { en: 'Mine' } }],
  ['an invalid script', { commands: 5 }],
  ['an invalid id', { id: 'nine' }],
])('an effect with %s is kept, but can’t be used', (_, invalidField) => {
  const effect = receive(invalidField);

  expect(effect).toEqual({ ...mine, ...invalidField });
  expect(getReadableEffect(effect)).toBeNull();
});

it('an effect that is null isn’t kept', () => {
  expect(repairEffects([null, mine])).toEqual([mine]);
});
