import type { TakeableChannel } from 'redux-saga';
import { call, delay, take } from 'redux-saga/effects';
import { warnS } from '#/core/logging/log';
import type { UdpSocket } from '#/platform/udp';

export type SocketRequest = 'open' | 'close';

const SCOPE = 'broadcastSaga';
const SOCKET_PAUSE_MS = 500;

/** A UDP socket that is opened and closed on request. Each "open" replaces the previous socket. */
export class ReopenableSocket {
  /** Null if the socket is closed, and while it is being replaced. */
  current: UdpSocket | null = null;
  #open: () => Promise<UdpSocket>;

  constructor(open: () => Promise<UdpSocket>) {
    this.#open = open;
  }

  /**
   * Opens and closes the socket as requested, until this is cancelled. Only the latest request counts, so the channel
   * doesn't need to buffer more than one.
   */
  *follow(requests: TakeableChannel<SocketRequest>) {
    yield delay(SOCKET_PAUSE_MS);
    while (true) {
      const request: SocketRequest = yield take(requests);
      const old = this.current;
      if (old) {
        this.current = null;
        yield call(() => old.close().catch((error) => warnS(SCOPE, 'UDP socket open/close', error)));
        yield delay(SOCKET_PAUSE_MS);
      }
      if (request === 'open') yield call(() => this.#bind());
    }
  }

  async #bind(): Promise<void> {
    try {
      const opened = await this.#open();
      opened.onClose(() => {
        if (this.current === opened) this.current = null;
      });
      this.current = opened;
    } catch (error) {
      warnS(SCOPE, 'while binding UDP', error);
    }
  }
}
