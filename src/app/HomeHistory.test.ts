/*
 * Checks which final states of a home HomeHistory accepts after a series of changes. A test gives
 * the first state to the constructor, may add changes by users or requests without a confirmed
 * result, and passes the last state to `findFaults`, which returns a sentence for each wrong
 * value. The last state is often wrong on purpose, since the words after "instead of" then reveal
 * what the history would have accepted.
 */
import { describe, expect, it } from 'vitest';
import { HomeHistory, toFields } from './testing/HomeHistory';
import { MINUTE, SECOND } from './testing/virtualHome/virtualTime';

interface Story {
  /** New names of a room that was called "Bedroom". Undefined if it was removed. */
  changes: { at: number; user: string; value: string | undefined }[];
  /**
   * The end of the fault message, after "instead of". A removed name is therefore the text
   * 'undefined', not the value.
   */
  expected: string;
}

/**
 * The first change in most stories. Bob's change at 7 seconds is clearly later, but at 5 seconds
 * it is within the six seconds, so either name may win.
 */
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
  const history = new HomeHistory(toFields({ 'Room 1': { name: 'Bedroom' } }));
  for (const { at, user, value } of changes)
    history.add({ record: 'Room 1', part: 'name', value, user, from: at, until: at });

  // No story contains "Attic", so there is a fault in every case, and its message names the
  // accepted values.
  const faults = history.findFaults(toFields({ 'Room 1': { name: 'Attic' } }));

  expect(faults).toEqual([`The name of Room 1 is Attic instead of ${expected}`]);
});

it('a room must have the latest name if it was chosen long after a failed request', () => {
  const history = new HomeHistory(toFields({ 'Room 1': { name: 'Bedroom' } }));
  // The target has no `part`, so the request may have changed anything in the room.
  history.unconfirmed.add({ targets: [{ record: 'Room 1' }], sentAt: 0 });
  // The name is chosen 31 seconds after the request, so the request no longer excuses a different
  // name.
  const changedAt = { from: 31 * SECOND, until: 31 * SECOND };
  history.add({ record: 'Room 1', part: 'name', value: 'Hall', user: 'Alice', ...changedAt });

  const faults = history.findFaults(toFields({ 'Room 1': { name: 'Attic' } }));

  expect(faults).toEqual(['The name of Room 1 is Attic instead of Hall']);
});

it.each([
  [
    'the icon of an effect, any icon is right, but not any colour',
    {
      target: { record: 'Effect 1', part: 'icon' },
      expected: [
        'The colors of Effect 1 is blue instead of red',
        'The icon of Effect 2 is wave instead of flame',
      ],
    },
  ],
  [
    'an effect, everything in it is right, but nothing in another effect',
    { target: { record: 'Effect 1' }, expected: ['The icon of Effect 2 is wave instead of flame'] },
  ],
])('after a failed request to change %s', (_, { target, expected }) => {
  const before = { 'Effect 1': { icon: 'flame', colors: 'red' }, 'Effect 2': { icon: 'flame' } };
  const history = new HomeHistory(toFields(before));
  history.unconfirmed.add({ targets: [target], sentAt: 0 });

  // All three values differ from those before. A value that is absent from the expected faults was
  // therefore excused by the failed request.
  const after = { 'Effect 1': { icon: 'wave', colors: 'blue' }, 'Effect 2': { icon: 'wave' } };
  expect(history.findFaults(toFields(after))).toEqual(expected);
});

describe('if no user changes it,', () => {
  const findFaults = (first: Record<string, object>, last: Record<string, object>) =>
    new HomeHistory(toFields(first)).findFaults(toFields(last));

  it('a timer that has ended must have no end', () => {
    // The end is 1 millisecond after the start of 1970, so it has long passed. Although the value
    // stays the same, it is a fault, because an ended timer must have 0.
    const ended = { Tea: { end: 1 } };

    expect(findFaults(ended, ended)).toEqual(['The end of Tea is 1 instead of 0']);
  });

  it('a running timer must keep its end', () => {
    // Far in the future, so that the timer is still running whenever the test runs.
    const end = Date.UTC(2100);

    const faults = findFaults({ Tea: { end } }, { Tea: { end: 0 } });

    expect(faults).toEqual([`The end of Tea is 0 instead of ${end}`]);
  });

  it('a lamp must stay in its room', () => {
    // The room is in both states, so its absence can't be a reason for the lamp to leave it.
    const room = { 'Room 1': { name: 'Attic' } };

    const faults = findFaults(
      { ...room, 'Lamp 1': { room: 'Room 1' } },
      { ...room, 'Lamp 1': { room: 'no room' } },
    );

    expect(faults).toEqual(['The room of Lamp 1 is no room instead of Room 1']);
  });

  it('a lamp must be in no room if its room no longer exists', () => {
    // The lamp refers to a room that has no record in either state.
    const lamp = { 'Lamp 1': { room: 'Room 1' } };

    expect(findFaults(lamp, lamp)).toEqual(['The room of Lamp 1 is Room 1 instead of no room']);
  });

  it('a lamp may lose the name that it had with another key', () => {
    const lamp = { 'Lamp 1 with the key old-key': { 'name with this key': 'Sofa lamp' } };

    expect(findFaults(lamp, {})).toEqual([]);
  });
});
