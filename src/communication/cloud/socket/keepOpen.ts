import { followNetworkState } from '#/core/networkSlice';
import { FIRST_PAUSE, getNextPause, LONGEST_PAUSE } from '#/core/time';

/** The channel, as far as its end is concerned. */
export interface ClosingChannel {
  /** Whether the client library connects again by itself. */
  readonly active: boolean;
  connect(): unknown;
  disconnect(): unknown;
  on(event: 'connect' | 'connect_error', handler: () => void): unknown;
  on(event: 'disconnect', handler: (reason: string) => void): unknown;
}

/**
 * Connects again, with growing pauses, after the cloud itself has closed the channel or refused it:
 * the client library does so after all other ends.
 */
export function keepOpen(channel: ClosingChannel): void {
  let pause = FIRST_PAUSE;
  let openedAt = Number.POSITIVE_INFINITY;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const connectSoon = () => {
    if (Date.now() - openedAt > LONGEST_PAUSE) pause = FIRST_PAUSE;
    openedAt = Number.POSITIVE_INFINITY;
    clearTimeout(waiting);
    waiting = setTimeout(() => channel.connect(), pause);
    pause = getNextPause(pause);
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

/** Without its network the channel is dead, which neither side would notice for most of a minute. */
export function openAnewInEachNetwork(channel: Pick<ClosingChannel, 'connect' | 'disconnect'>): void {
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
