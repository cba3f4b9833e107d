import { appAsyncStorage } from './appStorage';
import { logS } from './logging/log';

/*
 * If the app crashes and shows its error page, the cause may be in the stored data, and every later run would crash as
 * well. So failed runs are counted across restarts. A run that doesn't fail resets the count.
 */

const STORAGE_KEY = 'tovra-failed-runs';
/**
 * How many consecutive runs have to fail before the next one starts without stored data. A single failure may have been
 * a coincidence.
 */
const FAILURES_FOR_SAFE_MODE = 2;

let earlierFailures: Promise<number> | undefined;

async function takeCount(): Promise<number> {
  const count = Number(await appAsyncStorage.getItem(STORAGE_KEY)) || 0;
  if (count > 0) await appAsyncStorage.removeItem(STORAGE_KEY);
  return count;
}

/** Returns how many consecutive runs have failed right before this one. */
function countFailedRuns(): Promise<number> {
  earlierFailures ??= takeCount().catch((error) => {
    logS('failedRuns', error);
    return 0;
  });
  return earlierFailures;
}

/** Whether the app starts without the stored data that devices and the cloud will send again anyway. */
export const isInSafeMode = async (): Promise<boolean> => (await countFailedRuns()) >= FAILURES_FOR_SAFE_MODE;

export async function noteFailedRun(): Promise<void> {
  const count = (await countFailedRuns()) + 1;
  await appAsyncStorage.setItem(STORAGE_KEY, String(count)).catch((error) => logS('failedRuns', error));
}
