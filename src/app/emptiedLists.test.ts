import { it } from 'vitest';
import { saveWholeHome } from './testing/virtualHome/saveWholeHome';
import {
  alice,
  bob,
  carol,
  expectEverywhere,
  letPhonesSync,
  startHomeInUse,
} from './testing/virtualHome/virtualUsers';

it.each([
  ['stores when something was changed', { cloudDropsTimes: false }],
  ['does not store when something was changed', { cloudDropsTimes: true }],
])('a phone that was off does not bring removed lamps back if the cloud %s', async (_, cloudOptions) => {
  await startHomeInUse(cloudOptions);

  alice.closeApp();
  bob.removeDevice('Lamp 1');
  bob.removeDevice('Lamp 2');
  bob.removeDevice('Lamp 3');
  await letPhonesSync();
  for (const user of [bob, carol]) user.closeApp(); // so that their phones can't notify Alice's

  await alice.openApp();
  await saveWholeHome(alice);

  await expectEverywhere({ devices: [] });
});
