import type { VirtualUser } from './VirtualUser';
import { MINUTE, passTime } from './virtualTime';
import { letPhonesSync } from './virtualUsers';

/**
 * Makes a phone save everything that it has of the home. If the cloud lacks a whole list, the phone would restore the
 * list now. It only does so after two minutes, in case the cloud's next response has the list again.
 */
export async function saveWholeHome(user: VirtualUser): Promise<void> {
  await passTime(3 * MINUTE);
  user.renameRoom('Room 1', 'Hall'); // Any change makes the phone save all lists.
  await letPhonesSync();
}
