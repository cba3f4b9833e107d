import { connectionTimes } from '../connectionTimes';
import type { Errand, Fate } from '../orders/DeviceOrders';
import type { DeviceMessage } from './deviceMessage';
import { readFate } from './readFate';

interface Question {
  getNews: Errand['getNews'];
  settle(fate: Fate): void;
}

/** The answers of a device that looks at one message after the other: each belongs to the oldest question. */
export class ExpectedAnswers {
  #questions: Question[] = [];

  /** Call it as the message leaves. Where no answer comes over a link that lives, the device has the message. */
  expect(getNews: Errand['getNews']): Promise<Fate> {
    return new Promise((resolve) => {
      const settle = (fate: Fate) => {
        clearTimeout(patience);
        this.#questions = this.#questions.filter((other) => other !== question);
        resolve(fate);
      };
      const question = { getNews, settle };
      const patience = setTimeout(() => settle('taken'), connectionTimes.localAnswer);
      this.#questions.push(question);
    });
  }

  /** Hands the answer over, and gives back what of it is still news. */
  take(answer: DeviceMessage): DeviceMessage {
    const [question] = this.#questions;
    question?.settle(readFate(answer));
    return question ? question.getNews(answer) : answer;
  }

  /** The link has ended. */
  giveUp(): void {
    for (const { settle } of this.#questions) settle('lost');
  }
}
