import type { DeviceClient } from '#/communication/clients/deviceClient';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { findLink } from '#/communication/connections/findLink';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { CommandRoutineAction } from '#/communication/messages/commands';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { isExpired } from '#/communication/pendingCommands/commandRules';

/** The reason with which commands reject if the device doesn't answer in time or can't be reached. */
export const TIMEOUT = 'TIMEOUT';

/** The memory slot for effects and scenarios. Commands for it are sent first, because users wait for them. */
export const SCENE_SLOT_ID = '0';

interface WaitingCommand {
  message: DeviceMessage;
  queuedAt: number;
  settle(outcome: Promise<true>): void;
}

const isForScene = ({ message }: Pick<WaitingCommand, 'message'>): boolean => message.id === SCENE_SLOT_ID;

/**
 * Sends commands to one device, one at a time. Answers don't say which command they belong to, so each command waits
 * until the previous one has been answered or has timed out.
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
      const command = { message, queuedAt: Date.now(), settle };
      const place = isForScene(command) ? this.#waiting.findIndex((other) => !isForScene(other)) : -1;
      this.#waiting.splice(place < 0 ? this.#waiting.length : place, 0, command);
      this.#sendNext();
    });
  }

  #sendNext(): void {
    if (this.#isBusy) return;
    const client = this.#findClient();
    if (!client) this.#rejectWaiting();
    const command = this.#waiting.shift();
    if (!client || !command) return;
    // A scene must not start long after the user has chosen it, for example because the app was frozen.
    if (isForScene(command) && isExpired(command.queuedAt)) {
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
      if (!current) this.#rejectWaiting();
      // Answers arrive on the link that their command was sent on, so there is nothing to wait for on a new link.
      else if (current !== client) endTurn();
    });
    const outcome = sendAndAwaitAnswer(client, command.message);
    command.settle(outcome);
    // Lets the caller queue a follow-up command, such as "start" after "put", before the next waiting one is sent.
    const endTurnSoon = () => setTimeout(endTurn);
    outcome.then(endTurnSoon, endTurnSoon);
  }

  #rejectWaiting(): void {
    for (const { settle } of this.#waiting.splice(0)) settle(Promise.reject(TIMEOUT));
  }

  #findClient = (): DeviceClient | undefined => findLink(this.#localDeviceId)?.client;
}

function sendAndAwaitAnswer(client: DeviceClient, message: DeviceMessage): Promise<true> {
  let timer: ReturnType<typeof setTimeout>;
  return new Promise<true>((resolve, reject) => {
    const succeed = () => resolve(true);
    timer = setTimeout(() => reject(TIMEOUT), connectionTimeouts.command);
    client.onError(reject);
    client.onSuccess(succeed);
    if (message.action === CommandRoutineAction.COUNT) client.onSlotCount(succeed);
    void client.send(message);
  }).finally(() => clearTimeout(timer));
}
