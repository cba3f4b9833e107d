import type { DeviceClient } from '#/communication/clients/deviceClient';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { findLink } from '#/communication/connections/findLink';
import { connectionTimes } from '#/communication/connectionTimes';
import { CommandRoutineAction } from '#/communication/messages/commands';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { isTooOld } from '#/communication/orders/orderRules';

/** What a command fails with that the device does not answer. */
export const TIMEOUT = 'TIMEOUT';

/** Effects and scenarios play in this slot, and a user waits for them. */
export const SCENE_SLOT_ID = '0';

interface WaitingCommand {
  message: DeviceMessage;
  givenAt: number;
  settle(outcome: Promise<true>): void;
}

const isForScene = ({ message }: Pick<WaitingCommand, 'message'>): boolean => message.id === SCENE_SLOT_ID;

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
      const command = { message, givenAt: Date.now(), settle };
      const place = isForScene(command) ? this.#waiting.findIndex((other) => !isForScene(other)) : -1;
      this.#waiting.splice(place < 0 ? this.#waiting.length : place, 0, command);
      this.#sendNext();
    });
  }

  #sendNext(): void {
    if (this.#isBusy) return;
    const client = this.#findClient();
    if (!client) this.#giveUpWaiting();
    const command = this.#waiting.shift();
    if (!client || !command) return;
    // Whoever opens the app again after hours is not to start a scene with it.
    if (isForScene(command) && isTooOld(command.givenAt)) {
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
    const unsubscribe = useConnectionStore.subscribe(() => {
      const current = this.#findClient();
      if (!current) this.#giveUpWaiting();
      // An answer comes over the link of its command: on a new one, nobody needs to wait for it.
      else if (current !== client) endTurn();
    });
    const outcome = exchange(client, command.message);
    command.settle(outcome);
    // Whoever waited may have a next step, such as "start" behind "put": that one goes first.
    const endTurnSoon = () => setTimeout(endTurn);
    outcome.then(endTurnSoon, endTurnSoon);
  }

  /** What was not sent yet when the device went away. */
  #giveUpWaiting(): void {
    for (const { settle } of this.#waiting.splice(0)) settle(Promise.reject(TIMEOUT));
  }

  #findClient = (): DeviceClient | undefined => findLink(this.#localDeviceId)?.client;
}

/** Sends a command and waits for the device's next answer. */
function exchange(client: DeviceClient, message: DeviceMessage): Promise<true> {
  let timer: ReturnType<typeof setTimeout>;
  return new Promise<true>((resolve, reject) => {
    const succeed = () => resolve(true);
    timer = setTimeout(() => reject(TIMEOUT), connectionTimes.command);
    client.onError(reject);
    client.onSuccess(succeed);
    if (message.action === CommandRoutineAction.COUNT) client.onSlotCount(succeed);
    void client.send(message);
  }).finally(() => clearTimeout(timer));
}
