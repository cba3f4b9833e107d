import { vi } from 'vitest';
import { PretendHome } from './PretendHome';

/**
 * A home with an older lamp, which the app first reaches only through the cloud. Then the lamp also answers at home. Its
 * handshake there has three steps: it sends its id, then random data for the encryption, and at last an encrypted
 * report, which proves that it has the right key.
 */
export class HomeWithReturningLamp extends PretendHome {
  readonly lamp = this.addManualDevice('lamp');

  async startWithLampInCloud(): Promise<void> {
    this.lamp.answersAtHome = false;
    this.start();
    await vi.advanceTimersByTimeAsync(8_000);
    if (this.routeTo(this.lamp) !== 'cloud connected') throw new Error('The lamp isn’t connected');
    this.lamp.answersAtHome = true;
  }

  /** Lets the lamp connect to the phone and send its id. */
  async lampBeginsHandshake(): Promise<void> {
    this.connect(this.lamp);
    await this.lamp.send(this.lamp.identification());
  }

  /** Lets the lamp perform the whole handshake. */
  async lampConnectsAtHome(): Promise<void> {
    this.connect(this.lamp);
    await this.lamp.completeHandshake();
  }

  /** Lets the lamp perform its handshake without the last step, until the app gives up. */
  async lampDoesNotProveItsKey(): Promise<void> {
    this.forgetCalls(); // those from the start of the app
    await this.lampBeginsHandshake();
    await this.lamp.send(this.lamp.halfOfVectors());
    await vi.advanceTimersByTimeAsync(3_000);
  }

  /** Returns the series of calls that the app has started since the handshake. Most of these calls are still to come. */
  scheduledCalls() {
    return this.seriesOfCalls();
  }

  /** Waits for the app's next call, which makes the lamp open a new socket. Then the lamp performs the handshake. */
  async lampFollowsNextCall(): Promise<void> {
    await vi.advanceTimersByTimeAsync(1_000);
    if (this.lamp.sockets.size !== 1) throw new Error('The lamp wasn’t called');
    await this.lamp.completeHandshake();
  }
}
