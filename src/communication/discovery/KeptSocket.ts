import type { TakeableChannel } from 'redux-saga';
import { call, delay, take } from 'redux-saga/effects';
import { warnS } from '#/core/logging/log';
import type { UdpSocket } from '#/platform/udp';

export type SocketWish = 'open' | 'close';

const SCOPE = 'broadcastSaga';
const SOCKET_PAUSE_MS = 500;

/** A UDP socket that is opened and closed on request. Each "open" replaces the previous socket. */
export class KeptSocket {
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
  *follow(wishes: TakeableChannel<SocketWish>) {
    yield delay(SOCKET_PAUSE_MS);
    while (true) {
      const wish: SocketWish = yield take(wishes);
      const old = this.current;
      if (old) {
        this.current = null;
        // Even if this fails, the next socket is opened.
        yield call(() => old.close().catch((error) => warnS(SCOPE, 'UDP socket open/close', error)));
        yield delay(SOCKET_PAUSE_MS);
      }
      if (wish === 'open') yield call(() => this.#bind());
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
