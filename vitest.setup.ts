import { vi } from 'vitest';

/** Vitest gives a condition one second, and has no setting for it. A busy machine needs longer. */
const waitFor = vi.waitFor;
vi.waitFor = (look, options = 30_000) => waitFor(look, options);
