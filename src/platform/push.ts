import { getBuildSetting } from './buildSettings';
import { openStorage } from './storage';

const storage = openStorage('push');
let reading: Promise<string> | undefined;

/**
 * The id by which the push service knows this phone; "" while the build names no service. It is
 * made up at the first question and stays the same from then on.
 */
export function getPushSubscriptionId(): Promise<string> {
  const service = getBuildSetting('ONESIGNAL_APP_ID');
  if (!service) return Promise.resolve('');
  reading ??= readId(service).catch((error) => {
    reading = undefined; // the next question tries again
    throw error;
  });
  return reading;
}

async function readId(service: string): Promise<string> {
  const stored = await storage.getItem(service);
  if (stored) return stored;
  const id = crypto.randomUUID();
  await storage.setItem(service, id);
  return id;
}
