import type { CloudChannel } from '#/communication/cloud/handleCloudEvents';

/** A simulated live channel. A dead one still looks open, but neither sends nor receives anything. */
export class VirtualChannel implements CloudChannel {
  connected = true;
  isDead = false;
  readonly #handlers = new Map<string, (payload: unknown) => void>();
  readonly #send: (event: string, payload: unknown) => void;

  constructor(send: (event: string, payload: unknown) => void) {
    this.#send = send;
  }
  on(event: string, handler: (payload: unknown) => void): void {
    this.#handlers.set(event, handler);
  }
  off(event: string): void {
    this.#handlers.delete(event);
  }
  emit(event: string, payload: unknown): void {
    if (this.connected && !this.isDead) this.#send(event, payload);
  }
  receive(event: string, payload?: unknown): void {
    if (this.connected && !this.isDead) this.#handlers.get(event)?.(payload);
  }
}
