import { vi } from 'vitest';

/**
 * Raises the default timeout of `waitFor`, for which Vitest has no setting. On busy machines, one second is too short.
 */
const waitFor = vi.waitFor;
vi.waitFor = (look, options = 30_000) => waitFor(look, options);
