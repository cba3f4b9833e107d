import { afterAll, vi } from 'vitest';

/**
 * Raises the default timeout of `waitFor`, for which Vitest has no setting. On busy machines, one second is too short.
 */
const { waitFor } = vi;
vi.waitFor = (look, options = 30_000) => waitFor(look, options);
afterAll(() => {
  vi.waitFor = waitFor; // The next test file may run in the same process.
});
