/** The channel, as far as its end is concerned. */
export interface ClosingChannel {
  /** Whether the client library connects again by itself. */
  readonly active: boolean;
  connect(): unknown;
  on(event: 'connect' | 'connect_error', handler: () => void): unknown;
  on(event: 'disconnect', handler: (reason: string) => void): unknown;
}

const FIRST_PAUSE_MS = 1_000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Connects again, with growing pauses, after the cloud itself has closed the channel or refused it:
 * the client library does so after all other ends.
 */
export function keepOpen(channel: ClosingChannel): void {
  let pause = FIRST_PAUSE_MS;
  let openedAt = Number.POSITIVE_INFINITY;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const connectSoon = () => {
    if (Date.now() - openedAt > LONGEST_PAUSE_MS) pause = FIRST_PAUSE_MS;
    openedAt = Number.POSITIVE_INFINITY;
    clearTimeout(waiting);
    waiting = setTimeout(() => channel.connect(), pause);
    pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
  };
  channel.on('connect', () => {
    openedAt = Date.now();
  });
  channel.on('disconnect', (reason) => {
    if (reason === 'io server disconnect') connectSoon();
  });
  channel.on('connect_error', () => {
    if (!channel.active) connectSoon();
  });
}
