import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type KitchenLamp, startKitchenLamp } from './testing/startKitchenLamp';

/*
 * At home, a lamp has its own link to the app. The link can freeze: it stays open, but nothing arrives any more. The app
 * then uses the cloud, and calls the lamp until it opens a new link.
 */

let kitchen: KitchenLamp;
beforeEach(async () => {
  kitchen = await startKitchenLamp();
});
afterEach(() => kitchen.close());

it('the app notices a frozen link when only the cloud reports that the lamp was turned on', async () => {
  await kitchen.linkFreezes();

  kitchen.lampIsTurnedOn();

  await kitchen.untilAppUses('cloud');
});

it('a lamp with a frozen link can be dimmed through the cloud', async () => {
  await kitchen.appNoticesFrozenLink();

  await kitchen.dimLamp(30);

  expect(kitchen.getLampState()).toEqual({ brightness: 30, changedOver: 'cloud' });
});

it('the app uses a link again that was frozen for a while', async () => {
  await kitchen.appNoticesFrozenLink();
  kitchen.linkWorksAgain();
  await kitchen.untilAppUses('own link');

  await kitchen.dimLamp(30);

  await vi.waitFor(() => expect(kitchen.getLampState()).toEqual({ brightness: 30, changedOver: 'own link' }));
});

it('the app calls a lamp with a frozen link at least 15 times, because broadcasts can get lost', async () => {
  await kitchen.appNoticesFrozenLink();

  await vi.waitFor(() => expect(kitchen.countCalls()).toBeGreaterThanOrEqual(15));
});
