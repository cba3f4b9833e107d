import { connectionTimes } from '../connectionTimes';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { Delivery, DeliveryOutcome } from '../orders/route';
import { readOutcome } from './readOutcome';

interface Question {
  getNews: Delivery['getNews'];
  settle(outcome: DeliveryOutcome): void;
}

const PING = 'ping';

/** The answers of a device that looks at one message after the other: each belongs to the oldest question. */
export class ExpectedAnswers {
  /** What has left, in this order, and has no answer yet. */
  #open: (Question | typeof PING)[] = [];

  get #questions(): Question[] {
    return this.#open.filter((one) => one !== PING);
  }

  get isWaiting(): boolean {
    return this.#questions.length > 0;
  }

  /** Call it as the message leaves. Not all devices answer to everything: with `isOptional` that is soon forgotten. */
  expect(getNews: Delivery['getNews'], isOptional = false): Promise<DeliveryOutcome> {
    return new Promise((resolve) => {
      const settle = (outcome: DeliveryOutcome) => {
        clearTimeout(patience);
        this.#open = this.#open.filter((other) => other !== question);
        resolve(outcome);
      };
      const question = { getNews, settle };
      const patience = isOptional ? setTimeout(settle, connectionTimes.localAnswer, 'taken') : undefined;
      this.#open.push(question);
    });
  }

  expectPong(): void {
    this.#open.push(PING);
  }

  /** Hands the answer over, and gives back what of it is still news. */
  take(answer: DeviceMessage): DeviceMessage {
    const [question] = this.#questions;
    question?.settle(readOutcome(answer));
    return question ? question.getNews(answer) : answer;
  }

  /** The device lives, and has passed over all that it heard before the ping: nobody knows what it made of it. */
  takePong(): void {
    const before = this.#open.slice(0, Math.max(this.#open.indexOf(PING), 0));
    this.#open = this.#open.slice(this.#open.indexOf(PING) + 1);
    for (const question of before) if (question !== PING) question.settle('refused');
  }

  /** The link has ended. */
  giveUp(): void {
    for (const { settle } of this.#questions) settle('lost');
  }
}
