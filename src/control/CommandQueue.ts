import { CommandRoutineAction } from '#/communication/clients/commands';
import type { DeviceClient, DeviceMessage } from '#/communication/clients/deviceClient';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { findLink } from './findLink';

/** What a command fails with that the device does not answer. */
export const TIMEOUT = 'TIMEOUT';
const TIMEOUT_MS = 10_000;

/** Effects and scenarios play in this slot, and a user waits for them. */
export const SCENE_SLOT_ID = '0';

interface WaitingCommand {
  message: DeviceMessage;
  settle(outcome: Promise<true>): void;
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
    return new Promise((settle) => {
      const command = { message, settle };
      const place = isForScene(command) ? this.#waiting.findIndex((other) => !isForScene(other)) : -1;
      this.#waiting.splice(place < 0 ? this.#waiting.length : place, 0, command);
      this.#sendNext();
    });
  }

  #sendNext(): void {
    if (this.#isBusy) return;
    const command = this.#waiting.shift();
    if (!command) return;
    const client = this.#findClient();
    if (!client) {
      command.settle(Promise.reject(TIMEOUT));
      this.#sendNext();
      return;
    }
    this.#isBusy = true;
    let isOver = false;
    const endTurn = () => {
      if (isOver) return;
      isOver = true;
      unsubscribe();
      this.#isBusy = false;
      this.#sendNext();
    };
    // An answer comes over the link of its command. Once that link has gone, nobody needs to wait for it.
    const unsubscribe = useConnectionStore.subscribe(() => {
      if (this.#findClient() !== client) endTurn();
    });
    const outcome = exchange(client, this.#localDeviceId, command.message);
    command.settle(outcome);
    // Whoever waited may have a next step, such as "start" behind "put": that one goes first.
    const endTurnSoon = () => setTimeout(endTurn);
    outcome.then(endTurnSoon, endTurnSoon);
  }

  #findClient = (): DeviceClient | undefined => findLink(this.#localDeviceId)?.client;
}

/** Sends a command and waits for the device's next answer. */
function exchange(client: DeviceClient, localDeviceId: string, message: DeviceMessage): Promise<true> {
  const read = () => getDeviceById(localDeviceId)(getState());
  const before = read();
  let timer: ReturnType<typeof setTimeout>;
  let unsubscribe = () => {};
  return new Promise<true>((resolve, reject) => {
    timer = setTimeout(() => reject(TIMEOUT), TIMEOUT_MS);
    client.onError(reject);
    client.onSuccess(() => resolve(true));
    if (message.action === CommandRoutineAction.COUNT) {
      // To the client a count is no success: it shows in the device's record alone.
      unsubscribe = subscribeToStore(() => {
        if (read() !== before) resolve(true);
      });
    }
    void client.send(message);
  }).finally(() => {
    clearTimeout(timer);
    unsubscribe();
  });
}
