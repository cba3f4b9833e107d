import { getBuildSetting } from './buildSettings';
import { openStorage } from './storage';

const storage = openStorage('push');
let reading: Promise<string> | undefined;

/**
 * Returns this phone's id for the push service, or "" if the build has no such service. The id is generated on first
 * use, and then stays the same.
 */
export function getPushSubscriptionId(): Promise<string> {
  const service = getBuildSetting('ONESIGNAL_APP_ID');
  if (!service) return Promise.resolve('');
  reading ??= readId(service).catch((error) => {
    reading = undefined; // the next call tries again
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
