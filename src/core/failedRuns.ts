import { appAsyncStorage } from './appStorage';
import { logS } from './logging/log';

/*
 * What ends the app on its error page may be stored, and would end every later run there as well. So
 * each run that ends there notes it for the next one, and any other run ends the count.
 */

const STORAGE_KEY = 'tovra-failed-runs';
/** A single one may have been chance. */
const TOO_MANY = 2;

let before: Promise<number> | undefined;

async function takeCount(): Promise<number> {
  const count = Number(await appAsyncStorage.getItem(STORAGE_KEY)) || 0;
  if (count > 0) await appAsyncStorage.removeItem(STORAGE_KEY);
  return count;
}

/** How many runs in a row have failed before this one. */
function countFailedRuns(): Promise<number> {
  before ??= takeCount().catch((error) => {
    logS('failedRuns', error);
    return 0;
  });
  return before;
}

/** Whether this run does without what devices and cloud will tell it again anyway. */
export const isStartingAfresh = async (): Promise<boolean> => (await countFailedRuns()) >= TOO_MANY;

export async function noteFailedRun(): Promise<void> {
  const count = (await countFailedRuns()) + 1;
  await appAsyncStorage.setItem(STORAGE_KEY, String(count)).catch((error) => logS('failedRuns', error));
}
