/** Creates a live channel without a network. The test acts as the cloud. */
export function createFakeChannel() {
  const handlers = new Map<string, (payload: unknown) => void>();
  return {
    on: (event: string, handler: (payload: unknown) => void) => void handlers.set(event, handler),
    off: (event: string) => void handlers.delete(event),
    /** Simulates an event from the cloud. */
    receive: (event: string, payload?: unknown) => handlers.get(event)?.(payload),
  };
}
