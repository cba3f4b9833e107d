import { call } from 'redux-saga/effects';

let exchange: Promise<void> | null = null;

function begin<T>(run: () => Promise<T>): Promise<T> {
  const outcome = run();
  const ended = () => {
    exchange = null;
  };
  exchange = outcome.then(ended, ended);
  return outcome;
}

/**
 * Runs one exchange about the settings document at a time, so that the cloud hears of changes in
 * the order in which they were made, and no answer is older than what the store has learned since.
 * A task can be cancelled while it waits; an exchange that has begun runs to its end.
 */
export function* inTurn<T>(run: () => Promise<T>) {
  while (exchange) yield call(() => exchange);
  const outcome = begin(run);
  const result: T = yield call(() => outcome);
  return result;
}

/** The same for code outside of sagas. */
export async function waitForTurn<T>(run: () => Promise<T>): Promise<T> {
  while (exchange) await exchange;
  return begin(run);
}
