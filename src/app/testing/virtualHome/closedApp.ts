import { expect } from 'vitest';
import { homeInStore } from './sharedHome';
import type { VirtualUser } from './VirtualUser';
import { passTime, SECOND } from './virtualTime';
import { alice, bob, letPhonesSync } from './virtualUsers';

/**
 * Closes Alice's app five seconds after her last change. By then, Bob's phone has received the change. If it gets lost
 * on its way to the cloud, Bob's phone would save it for her, but only later.
 */
export async function aliceClosesApp(): Promise<void> {
  await passTime(5 * SECOND);
  expect(homeOn(bob)).toEqual(homeOn(alice));
  alice.closeApp();
}

/**
 * Opens Alice's app again once the cloud has received Bob's changes. If the cloud hasn't received everything that Alice
 * has changed, her phone now saves it.
 */
export async function aliceReopensApp(): Promise<void> {
  await letPhonesSync();
  alice.allowSaves();
  await alice.openApp();
}

const homeOn = ({ phone }: VirtualUser) => homeInStore(phone.store.getState());
