import { vi } from 'vitest';
import { findReceiver } from './findReceiver';
import type { PretendDevice } from './PretendDevice';
import { PretendHome } from './PretendHome';

/**
 * A home with a newer lamp that doesn't announce itself, and with a stranger's device that accepts the lamp's token.
 * The app can only recognise the stranger by its address and its id.
 */
export class HomeWithStranger extends PretendHome {
  readonly lamp = this.addUnannouncedDevice('kitchen-lamp');
  readonly stranger = this.addStranger();
  readonly #hostNameOfLamp = this.lamp.hostName;

  /** Starts the app, and waits until it has connected the lamp as well as it can. */
  startApp(): Promise<void> {
    return this.startAndConnect();
  }

  /** Sets whose address the cloud reports as the lamp's address. */
  cloudReportsAddressOf({ address }: PretendDevice): void {
    this.cloud.knownAddress = address;
  }

  cloudRefusesToReportAddress(): void {
    this.cloud.refuse('/device/info/devices', 500);
  }

  /** Gives the lamp's host name to this device. */
  hostNameLeadsTo(owner: PretendDevice): void {
    for (const device of [this.lamp, this.stranger])
      device.hostName = device === owner ? this.#hostNameOfLamp : 'another-name';
  }

  /** Lets the stranger announce itself as the lamp, and waits until the app has reacted. */
  async strangerPretendsToBeLamp(): Promise<void> {
    this.announceAs(this.stranger, this.lamp);
    await vi.advanceTimersByTimeAsync(3_000);
  }

  /** Returns how many requests the stranger has received. */
  requestsToStranger(): number {
    return this.stranger.receivedTokens.length; // each request contains a token
  }

  /** Returns "the cloud", "the lamp" or "the stranger". */
  receiverOfCommands(): string {
    return findReceiver(this, this.lamp, { 'the lamp': this.lamp, 'the stranger': this.stranger });
  }
}
