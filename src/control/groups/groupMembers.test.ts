/*
 * Pins down how a group's targets are chosen, how its members' values are collected, and how these
 * become a single value, using plain records and states instead of a home.
 */
import { describe, expect, it } from 'vitest';
import { createAirPurifier, createWhiteLamp } from '#/devices/testing/records';
import { getCommonValue, getMemberValues, getTargets } from './groupMembers';

describe('the common value of a group is', () => {
  const RED = { red: 255, green: 0 };
  // A separate object with equal content, so that a comparison by identity would fail the test.
  const SAME_RED = { red: 255, green: 0 };
  const YELLOW = { red: 255, green: 255 };

  it.each([
    ['the value that all members report', { values: [0, 0], common: 0 }],
    ['the colour that all members report', { values: [RED, SAME_RED], common: RED }],
    ['undefined if all are silent, as they agree', { values: [undefined, undefined], common: undefined }],
    ['the default if the colours differ', { values: [RED, YELLOW], common: 'default' }],
    ['the default if only some members are silent', { values: [undefined, 4], common: 'default' }],
    ['the default if there are no members', { values: [], common: 'default' }],
  ])('%s', (_, { values, common }) => {
    const members = values.map((value, index) => ({ localDeviceId: `lamp-${index}`, value }));
    // Members that all have undefined lead to undefined, but an empty list leads to the default,
    // so the two cases must stay distinct.
    expect(getCommonValue<unknown>(members, 'default')).toEqual(common);
  });
});

it('a group’s controls apply only to its lamps, if it has any', () => {
  const purifier = createAirPurifier('purifier');
  const lamp = createWhiteLamp('lamp');
  expect(getTargets({ devices: [purifier, lamp] })).toEqual([lamp]);
  expect(getTargets({ devices: [purifier] })).toEqual([purifier]);
});

it('members that have only reported other values have no value, but still count', () => {
  const states = { lamp: { status: 'on' } };
  // toStrictEqual tells a key with the value undefined from a missing key, which toEqual would
  // not.
  expect(getMemberValues(['lamp'], states, 'mode')).toStrictEqual({ lamp: undefined });
});
