import { vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { findReceiver } from './findReceiver';
import { PretendDevice } from './PretendDevice';
import { PretendHome } from './PretendHome';

/** A home with an older lamp, and with a relay that can connect to the phone in the lamp's name. */
export class HomeWithRelay extends PretendHome {
  readonly #lamp = this.addDevice('lamp');
  /** Has the lamp's id and key, because the real lamp answers through it. */
  readonly #relay = new PretendDevice(this.#lamp.record, '127.0.20.99');

  /** Starts the app, and connects the lamp to the phone. */
  startWithLamp(): Promise<void> {
    return this.startAndConnect();
  }

  relayConnects(): void {
    this.connect(this.#relay);
  }

  /** Starts the app while the lamp is connected to the relay, which it takes for the phone. */
  async startWithLampBehindRelay(): Promise<void> {
    this.#lamp.isLookingForPhone = false;
    this.start();
    await vi.advanceTimersByTimeAsync(0); // the phone now accepts connections
    this.relayConnects();
    await vi.advanceTimersByTimeAsync(1_000);
  }

  removeLampFromCloud(): void {
    this.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', cloudDeviceId: undefined }));
  }

  registerLampInCloud(): void {
    this.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', cloudDeviceId: 'cloud-lamp' }));
  }

  /** Returns "the cloud", "the lamp" or "the relay". */
  receiverOfCommands(): string {
    return findReceiver(this, this.#lamp, { 'the lamp': this.#lamp, 'the relay': this.#relay });
  }
}
