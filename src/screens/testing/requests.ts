import { expect } from 'vitest';
import type { openTestControls } from '#/control/testing/openTestControls';

type Home = Pick<ReturnType<typeof openTestControls>, 'takeSent'>;

/**
 * Returns what the app has requested since the last call, with the device of each request, such as
 * `{ to: 'lamp', status: 'on' }`.
 */
export const takeRequests = ({ takeSent }: Home) =>
  takeSent().map(([to, { type, ...fields }]) => {
    expect(type).toBe('request');
    return { to, ...fields };
  });

/** Returns a function that lists all requests of the app so far, in the form of `takeRequests`. */
export function recordRequests(home: Home): () => object[] {
  const requests: object[] = [];
  return () => {
    requests.push(...takeRequests(home));
    return requests;
  };
}

/** Resolves when the app has requested exactly this, even if it sends the requests one after another. */
export async function expectRequests(home: Home, expected: object[]): Promise<void> {
  await expect.poll(recordRequests(home)).toEqual(expected);
}
