import type { CloudChannel } from '#/communication/cloud/handleCloudEvents';

/** The live channel. One that is dead looks open: nobody hears what it says, and it hears nothing. */
export class VirtualChannel implements CloudChannel {
  connected = true;
  isDead = false;
  readonly #handlers = new Map<string, (payload: unknown) => void>();
  readonly #say: (event: string, payload: unknown) => void;

  constructor(say: (event: string, payload: unknown) => void) {
    this.#say = say;
  }
  on(event: string, handler: (payload: unknown) => void): void {
    this.#handlers.set(event, handler);
  }
  off(event: string): void {
    this.#handlers.delete(event);
  }
  emit(event: string, payload: unknown): void {
    if (this.connected && !this.isDead) this.#say(event, payload);
  }
  hear(event: string, payload?: unknown): void {
    if (this.connected && !this.isDead) this.#handlers.get(event)?.(payload);
  }
}
