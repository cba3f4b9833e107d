import { expect, it } from 'vitest';
import { HomeHistory } from './HomeHistory';

const SECOND = 1000;

interface Story {
  changes: { at: number; user: string; value: string | undefined }[];
  /** When a request for another name was sent that has failed. The cloud may have carried it out nevertheless. */
  failedRequestAt?: number;
  faults: string[];
}

it.each<[string, Story]>([
  [
    'the first name if nobody changes it',
    { changes: [], faults: ['The name of Room 1 is Attic instead of Bedroom'] },
  ],
  [
    'the latest name',
    {
      changes: [
        { at: 0, user: 'Alice', value: 'Hall' },
        { at: 7 * SECOND, user: 'Bob', value: 'Bath' },
      ],
      faults: ['The name of Room 1 is Attic instead of Bath'],
    },
  ],
  [
    'one of two names that users choose within six seconds, by which the times of phones may differ',
    {
      changes: [
        { at: 0, user: 'Alice', value: 'Hall' },
        { at: 5 * SECOND, user: 'Bob', value: 'Bath' },
      ],
      faults: ['The name of Room 1 is Attic instead of Hall or Bath'],
    },
  ],
  [
    'the latest of two names that the same user chooses within six seconds',
    {
      changes: [
        { at: 0, user: 'Alice', value: 'Hall' },
        { at: 5 * SECOND, user: 'Alice', value: 'Bath' },
      ],
      faults: ['The name of Room 1 is Attic instead of Bath'],
    },
  ],
  [
    'no name if it was removed, even if another user renames it later',
    {
      changes: [
        { at: 0, user: 'Alice', value: undefined },
        { at: 60 * SECOND, user: 'Bob', value: 'Bath' },
      ],
      faults: ['The name of Room 1 is Attic instead of undefined'],
    },
  ],
  [
    'any name after a failed request',
    { changes: [{ at: 0, user: 'Alice', value: 'Hall' }], failedRequestAt: 10 * SECOND, faults: [] },
  ],
  [
    'the latest name if it was chosen long after a failed request',
    {
      changes: [{ at: 60 * SECOND, user: 'Alice', value: 'Hall' }],
      failedRequestAt: 10 * SECOND,
      faults: ['The name of Room 1 is Attic instead of Hall'],
    },
  ],
])('a room must have %s', (_, { changes, failedRequestAt, faults }) => {
  const history = new HomeHistory(new Map([['name of Room 1', 'Bedroom']]));
  for (const { at, ...change } of changes)
    history.add({ field: 'name of Room 1', from: at, until: at, ...change });
  if (failedRequestAt) history.addRequest({ fields: ['Room 1'], sentAt: failedRequestAt });

  expect(history.findFaults(new Map([['name of Room 1', 'Attic']]))).toEqual(faults);
});

const IN_2100 = Date.UTC(2100);

it.each<[string, { before: object; after: object; faults: string[] }]>([
  [
    'a timer that has ended must have no end',
    { before: { 'end of Tea': 1 }, after: { 'end of Tea': 1 }, faults: ['The end of Tea is 1 instead of 0'] },
  ],
  [
    'a running timer must keep its end',
    {
      before: { 'end of Tea': IN_2100 },
      after: { 'end of Tea': 0 },
      faults: [`The end of Tea is 0 instead of ${IN_2100}`],
    },
  ],
  [
    'a lamp must stay in its room',
    {
      before: { 'name of Room 1': 'Attic', 'room of Lamp 1': 'Room 1' },
      after: { 'name of Room 1': 'Attic', 'room of Lamp 1': 'no room' },
      faults: ['The room of Lamp 1 is no room instead of Room 1'],
    },
  ],
  [
    'a lamp must be in no room if its room no longer exists',
    {
      before: { 'room of Lamp 1': 'Room 1' },
      after: { 'room of Lamp 1': 'Room 1' },
      faults: ['The room of Lamp 1 is Room 1 instead of no room'],
    },
  ],
  [
    'a lamp may lose the name that it had with another key',
    { before: { 'name of lamp Lamp 1 with the key old-key': 'Sofa lamp' }, after: {}, faults: [] },
  ],
])('if no user changes it, %s', (_, { before, after, faults }) => {
  const history = new HomeHistory(new Map(Object.entries(before)));

  expect(history.findFaults(new Map(Object.entries(after)))).toEqual(faults);
});
