import { DAY, passTime } from './virtualTime';
import { alice, bob, carol, letPhonesSync } from './virtualUsers';

/** Closes the apps of all users for 70 days. */
export async function closeAllAppsFor70Days(): Promise<void> {
  for (const user of [alice, bob, carol]) if (user.phone.isOpen) user.closeApp();
  await passTime(70 * DAY);
}

/**
 * Lets so much time pass that Bob's phone and the cloud no longer know what has been removed. Phones forget a removal
 * after 60 days. The cloud forgets it when one of them next saves the home.
 */
export async function letOthersForgetRemovals(): Promise<void> {
  await letPhonesSync();
  await closeAllAppsFor70Days();
  await bob.openApp();
  bob.renameGroup('Group 1', 'Sofa'); // With any change, his phone saves the whole home.
  await letPhonesSync();
}
