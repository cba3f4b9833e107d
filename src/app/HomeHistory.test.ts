import { describe, expect, it } from 'vitest';
import { HomeHistory } from './testing/HomeHistory';
import { MINUTE, SECOND } from './testing/virtualHome/virtualTime';

interface Story {
  /** New names of a room that was called "Bedroom". Undefined if it was removed. */
  changes: { at: number; user: string; value: string | undefined }[];
  expected: string;
}

const hall = { at: 0, user: 'Alice', value: 'Hall' };

it.each<[string, Story]>([
  ['its first name if nobody changes it', { changes: [], expected: 'Bedroom' }],
  ['its latest name', { changes: [hall, { at: 7 * SECOND, user: 'Bob', value: 'Bath' }], expected: 'Bath' }],
  [
    'one of two names that users choose within six seconds, by which the times of phones may differ',
    { changes: [hall, { at: 5 * SECOND, user: 'Bob', value: 'Bath' }], expected: 'Hall or Bath' },
  ],
  [
    'the latest of two names that the same user chooses within six seconds',
    { changes: [hall, { at: 5 * SECOND, user: 'Alice', value: 'Bath' }], expected: 'Bath' },
  ],
  [
    'no name if it was removed, even if another user renames it later',
    {
      changes: [
        { ...hall, value: undefined },
        { at: MINUTE, user: 'Bob', value: 'Bath' },
      ],
      expected: 'undefined',
    },
  ],
])('a room must have %s', (_, { changes, expected }) => {
  const history = new HomeHistory(new Map([['name of Room 1', 'Bedroom']]));
  for (const { at, user, value } of changes)
    history.add({ field: 'name of Room 1', value, user, from: at, until: at });

  const faults = history.findFaults(new Map([['name of Room 1', 'Attic']]));

  expect(faults).toEqual([`The name of Room 1 is Attic instead of ${expected}`]);
});

it('a room must have the latest name if it was chosen long after a failed request', () => {
  const history = new HomeHistory(new Map([['name of Room 1', 'Bedroom']]));
  history.unconfirmed.add({ fields: ['name of Room 1'], sentAt: 0 });
  const changedAt = { from: 31 * SECOND, until: 31 * SECOND };
  history.add({ field: 'name of Room 1', value: 'Hall', user: 'Alice', ...changedAt });

  const faults = history.findFaults(new Map([['name of Room 1', 'Attic']]));

  expect(faults).toEqual(['The name of Room 1 is Attic instead of Hall']);
});

it('an effect may have any icon after a request for it has failed, but no other effect may', () => {
  const history = new HomeHistory(toFields({ 'icon of Effect 1': 'flame', 'icon of Effect 2': 'flame' }));
  history.unconfirmed.add({ fields: ['Effect 1'], sentAt: 0 });

  const faults = history.findFaults(toFields({ 'icon of Effect 1': 'wave', 'icon of Effect 2': 'wave' }));

  expect(faults).toEqual(['The icon of Effect 2 is wave instead of flame']);
});

describe('if no user changes it,', () => {
  const findFaults = (first: object, last: object) =>
    new HomeHistory(toFields(first)).findFaults(toFields(last));

  it('a timer that has ended must have no end', () => {
    const ended = { 'end of Tea': 1 };

    expect(findFaults(ended, ended)).toEqual(['The end of Tea is 1 instead of 0']);
  });

  it('a running timer must keep its end', () => {
    const end = Date.UTC(2100);

    const faults = findFaults({ 'end of Tea': end }, { 'end of Tea': 0 });

    expect(faults).toEqual([`The end of Tea is 0 instead of ${end}`]);
  });

  it('a lamp must stay in its room', () => {
    const room = { 'name of Room 1': 'Attic' };

    const faults = findFaults(
      { ...room, 'room of Lamp 1': 'Room 1' },
      { ...room, 'room of Lamp 1': 'no room' },
    );

    expect(faults).toEqual(['The room of Lamp 1 is no room instead of Room 1']);
  });

  it('a lamp must be in no room if its room no longer exists', () => {
    const lamp = { 'room of Lamp 1': 'Room 1' };

    expect(findFaults(lamp, lamp)).toEqual(['The room of Lamp 1 is Room 1 instead of no room']);
  });

  it('a lamp may lose the name that it had with another key', () => {
    expect(findFaults({ 'name of lamp Lamp 1 with the key old-key': 'Sofa lamp' }, {})).toEqual([]);
  });
});

const toFields = (fields: object) => new Map<string, unknown>(Object.entries(fields));
