import { expect } from 'vitest';
import { requireExchanges } from './devicesPage.ts';

export interface ExampleClient {
  /** Sends an example as it stands on the page. Resolves to the answer. */
  send(example: string): Promise<unknown>;
}

interface WrongExample {
  sent: string;
  /** The answer on the page. Undefined if there is none. */
  documented: unknown;
  /** The real answer, or the error that occurred instead. */
  answer: unknown;
}

interface Options {
  /** Whether the page may leave out answers that say nothing. */
  mayOmitAnswers?: boolean;
}

/**
 * Sends all examples in a section of docs/devices.md, one after the other. Returns those whose answer lacks a documented
 * field, or has another value there.
 */
export async function findWrongExamples(
  section: string,
  client: ExampleClient,
  { mayOmitAnswers = false }: Options = {},
): Promise<WrongExample[]> {
  const wrong: WrongExample[] = [];
  for (const { sent, answer: documented } of requireExchanges(section)) {
    let answer: unknown;
    try {
      answer = await client.send(sent);
      if (documented || !mayOmitAnswers) expect(answer).toMatchObject(documented as object);
    } catch (error) {
      wrong.push({ sent, documented, answer: answer ?? String(error) });
    }
  }
  return wrong;
}
