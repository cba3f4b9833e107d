import { CommandRoutineAction } from '#/communication/clients/commands';
import type { DeviceClient, DeviceMessage } from '#/communication/clients/deviceClient';
import { getState, subscribeToStore } from '#/core/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { findLink } from './findLink';

/** What a command fails with that the device does not answer. */
export const TIMEOUT = 'TIMEOUT';
const TIMEOUT_MS = 10_000;

/** Effects and scenarios play in this slot, and a user waits for them. */
export const SCENE_SLOT_ID = '0';

interface WaitingCommand {
  message: DeviceMessage;
  complete(): void;
  fail(error: unknown): void;
}

const isForScene = ({ message }: WaitingCommand): boolean => message.id === SCENE_SLOT_ID;

/**
 * The commands for one device. Answers do not say what they answer, so each command waits until the
 * one before has had its own.
 */
export class CommandQueue {
  readonly #localDeviceId: string;
  #waiting: WaitingCommand[] = [];
  #isBusy = false;

  constructor(localDeviceId: string) {
    this.#localDeviceId = localDeviceId;
  }

  send(message: DeviceMessage): Promise<true> {
    return new Promise((resolve, reject) => {
      const command = { message, complete: () => resolve(true), fail: reject };
      const place = isForScene(command) ? this.#waiting.findIndex((other) => !isForScene(other)) : -1;
      this.#waiting.splice(place < 0 ? this.#waiting.length : place, 0, command);
      this.#sendNext();
    });
  }

  #sendNext(): void {
    if (this.#isBusy) return;
    const command = this.#waiting.shift();
    if (!command) return;
    const client = findLink(this.#localDeviceId)?.client;
    if (!client) {
      command.fail(TIMEOUT);
      this.#sendNext();
      return;
    }
    this.#isBusy = true;
    this.#exchange(client, command, () => {
      this.#isBusy = false;
      this.#sendNext();
    });
  }

  #exchange(client: DeviceClient, { message, complete, fail }: WaitingCommand, onEnd: () => void): void {
    let isOver = false;
    const end = (settle: () => void) => {
      if (isOver) return;
      isOver = true;
      clearTimeout(timer);
      stopWatching?.();
      settle();
      // Whoever waited may have a next step, such as "start" behind "put": that one goes first.
      setTimeout(onEnd);
    };
    const timer = setTimeout(() => end(() => fail(TIMEOUT)), TIMEOUT_MS);
    const isCount = message.action === CommandRoutineAction.COUNT;
    const stopWatching = isCount ? this.#onRecordChange(() => end(complete)) : undefined;
    client.onError((error) => end(() => fail(error)));
    client.onSuccess(() => end(complete));
    void client.send(message);
  }

  /** A count is no success to the client: it shows in the device's record alone. */
  #onRecordChange(listener: () => void): () => void {
    const read = () => getDeviceById(this.#localDeviceId)(getState());
    const before = read();
    return subscribeToStore(() => {
      if (read() !== before) listener();
    });
  }
}
