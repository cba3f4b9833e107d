import type { TakeableChannel } from 'redux-saga';
import { call, delay, take } from 'redux-saga/effects';
import { warnS } from '#/core/logging/log';
import type { UdpSocket } from '#/platform/udp';

export type SocketWish = 'open' | 'close';

const SCOPE = 'broadcastSaga';
const SOCKET_PAUSE_MS = 500;

/** A UDP socket of the app that comes and goes with what is wished for; every "open" replaces it. */
export class KeptSocket {
  /** Null while it is being replaced, too. */
  current: UdpSocket | null = null;
  #open: () => Promise<UdpSocket>;

  constructor(open: () => Promise<UdpSocket>) {
    this.#open = open;
  }

  /** Follows wishes for as long as it runs. Only the newest counts, so the channel need not hold more. */
  *follow(wishes: TakeableChannel<SocketWish>) {
    yield delay(SOCKET_PAUSE_MS);
    while (true) {
      const wish: SocketWish = yield take(wishes);
      const old = this.current;
      if (old) {
        this.current = null;
        // Whatever it says, the next one is opened.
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
