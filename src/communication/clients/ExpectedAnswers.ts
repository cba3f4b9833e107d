import { connectionTimeouts } from '../connectionTimeouts';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { Delivery, DeliveryOutcome } from '../pendingCommands/route';
import { readOutcome } from './readOutcome';

interface Question {
  dropStaleValues: Delivery['dropStaleValues'];
  settle(outcome: DeliveryOutcome): void;
}

const PING = 'ping';

/**
 * Assigns a device's answers to the messages that were sent. The device processes one message at a time, so each answer
 * belongs to the oldest unanswered message.
 */
export class ExpectedAnswers {
  /** The messages that have no answer yet, oldest first. */
  #open: (Question | typeof PING)[] = [];

  get #questions(): Question[] {
    return this.#open.filter((one) => one !== PING);
  }

  get isWaiting(): boolean {
    return this.#questions.length > 0;
  }

  /**
   * Call this when a message is sent. Resolves to the message's outcome. Set `isOptional` for messages that some
   * devices don't answer: without an answer in time, they count as accepted.
   */
  expect(dropStaleValues: Delivery['dropStaleValues'], isOptional = false): Promise<DeliveryOutcome> {
    return new Promise((resolve) => {
      const settle = (outcome: DeliveryOutcome) => {
        clearTimeout(timeout);
        this.#open = this.#open.filter((other) => other !== question);
        resolve(outcome);
      };
      const question = { dropStaleValues, settle };
      const timeout = isOptional ? setTimeout(settle, connectionTimeouts.localAnswer, 'taken') : undefined;
      this.#open.push(question);
    });
  }

  expectPong(): void {
    this.#open.push(PING);
  }

  /** Assigns an answer to its message, and returns the answer without stale values. */
  take(answer: DeviceMessage): DeviceMessage {
    const [question] = this.#questions;
    question?.settle(readOutcome(answer));
    return question ? question.dropStaleValues(answer) : answer;
  }

  /**
   * Handles a pong. Devices answer in order, so unanswered messages from before the ping have arrived, but will get no
   * answer. They count as refused. If they counted as lost, they would be sent again through the cloud.
   */
  takePong(): void {
    const before = this.#open.slice(0, Math.max(this.#open.indexOf(PING), 0));
    this.#open = this.#open.slice(this.#open.indexOf(PING) + 1);
    for (const question of before) if (question !== PING) question.settle('refused');
  }

  /** Marks all messages without an answer as lost. Call this when the link has ended. */
  failAll(): void {
    for (const { settle } of this.#questions) settle('lost');
  }
}
