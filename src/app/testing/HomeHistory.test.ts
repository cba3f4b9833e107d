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
