import { vi } from 'vitest';

/** Creates the route through the cloud, for messages that a client can't deliver at home. */
export const createFallBackApi = () => ({
  sendCommand: vi.fn(async (..._request: unknown[]): Promise<unknown> => ({ type: 'success' })),
  setDeviceState: vi.fn(async (..._request: unknown[]): Promise<unknown> => undefined),
});
