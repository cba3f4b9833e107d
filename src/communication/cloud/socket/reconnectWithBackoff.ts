import { followNetworkState } from '#/core/networkSlice';
import { FIRST_RETRY_DELAY, getNextRetryDelay, MAX_RETRY_DELAY } from '#/core/time';

export interface ClosingChannel {
  /** Whether the client library reconnects automatically. */
  readonly active: boolean;
  connect(): unknown;
  disconnect(): unknown;
  on(event: 'connect' | 'connect_error', handler: () => void): unknown;
  on(event: 'disconnect', handler: (reason: string) => void): unknown;
}

/**
 * Reconnects with exponential backoff after the cloud itself has closed or refused the channel. After other failures,
 * the client library reconnects.
 */
export function reconnectWithBackoff(channel: ClosingChannel): void {
  let pause = FIRST_RETRY_DELAY;
  let openedAt = Number.POSITIVE_INFINITY;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const connectSoon = () => {
    if (Date.now() - openedAt > MAX_RETRY_DELAY) pause = FIRST_RETRY_DELAY;
    openedAt = Number.POSITIVE_INFINITY;
    clearTimeout(waiting);
    waiting = setTimeout(() => channel.connect(), pause);
    pause = getNextRetryDelay(pause);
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

/**
 * Reconnects the channel whenever the phone's network changes. The old connection is dead then, but neither side would
 * notice for most of a minute.
 */
export function reconnectOnNetworkChange(channel: Pick<ClosingChannel, 'connect' | 'disconnect'>): void {
  let known: string | undefined;
  followNetworkState(({ isConnected, type, ipAddress }) => {
    const network = isConnected ? `${type} ${ipAddress}` : '';
    if (known !== undefined && network !== known) {
      channel.disconnect();
      if (network) channel.connect();
    }
    known = network;
  });
}
