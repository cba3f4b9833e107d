import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type KitchenLamp, startKitchenLamp } from './testing/startKitchenLamp';

/*
 * An attacker on the Wi-Fi can connect to the app in a lamp's name, and withhold the user's commands. The app then sees two
 * links to the same lamp. It can't tell which one is real, so it uses the cloud for a while.
 */

let kitchen: KitchenLamp;
beforeEach(async () => {
  kitchen = await startKitchenLamp();
});
afterEach(() => kitchen.close());

async function expectLampToObey(): Promise<void> {
  await kitchen.dimLamp(30);
  await vi.waitFor(() => expect(kitchen.getLampState()).toMatchObject({ brightness: 30 }));
}

it('the lamp obeys through the cloud if an attacker connects', async () => {
  await kitchen.attackerConnects();

  await kitchen.untilAppUses('cloud');
  await expectLampToObey();
});

it('the lamp obeys through the cloud if an attacker connects at the same time as the lamp', async () => {
  await kitchen.attackerConnectsTogetherWithLamp();

  await kitchen.untilAppUses('cloud');
  await expectLampToObey();
});

it('some time after an attack, the app calls the lamp, which then opens its own link again', async () => {
  await kitchen.lampStopsLookingForPhones(); // From now on, it only connects to phones that call it.
  const attacker = await kitchen.attackerConnects();
  await kitchen.untilAppUses('cloud');

  attacker.leave();

  await kitchen.untilAppUses('own link');
});

it('while the app uses the cloud, it refuses an attacker who was already connecting', async () => {
  const slowAttacker = await kitchen.attackerConnects({ isSlow: true });
  await kitchen.attackerConnects();
  await kitchen.untilAppUses('cloud'); // because of the second attacker

  slowAttacker.finishConnecting();

  await slowAttacker.untilRefused();
  expect(slowAttacker.countWithheldCommands()).toBe(0);
  expect(kitchen.getRoute()).toBe('cloud');
});

it('the app keeps the lamp’s own link if the cloud can’t reach the lamp', async () => {
  kitchen.cloudLosesLamp();
  const ownLink = kitchen.getLink();

  const attacker = await kitchen.attackerConnects();
  await attacker.untilRefused({ times: 2 }); // the attacker has tried again

  expect(kitchen.getLink()).toBe(ownLink);
  await expectLampToObey();
});
