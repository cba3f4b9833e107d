import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HomeWithRelay } from './testing/HomeWithRelay';

/*
 * A relay is an attacker's device between the phone and a lamp. It passes on their messages, but can withhold some. So
 * the app prefers the cloud to a relay.
 */

let home: HomeWithRelay;

beforeEach(() => {
  home = new HomeWithRelay();
});
afterEach(() => home.stop());

/** Leaves the app more than enough time to notice the relay, and to find another route. */
const letAppReact = () => vi.advanceTimersByTimeAsync(60_000);

it('if a lamp and a relay are both connected to the phone, the app uses the cloud instead', async () => {
  await home.startWithLamp();
  home.relayConnects();
  await letAppReact();

  expect(home.receiverOfCommands()).toBe('the cloud');
});

it('if the cloud then goes down, the app uses the lamp’s own connection or the relay', async () => {
  await home.startWithLamp();
  home.relayConnects();
  await letAppReact();

  home.cloud.goDown();
  await vi.advanceTimersByTimeAsync(15_000);

  expect(home.receiverOfCommands()).toBeOneOf(['the lamp', 'the relay']);
});

it('if only a relay is connected during an outage, the app uses it until the cloud is back', async () => {
  home.cloud.goDown();
  await home.startWithLampBehindRelay();
  await letAppReact();
  expect(home.receiverOfCommands()).toBe('the relay');

  home.cloud.isUp = true; // the app has to find this out
  await letAppReact();
  expect(home.receiverOfCommands()).toBe('the cloud');
});

it('if only a relay is connected, the app uses it until the lamp is registered in the cloud', async () => {
  home.removeLampFromCloud();
  await home.startWithLampBehindRelay();
  expect(home.receiverOfCommands()).toBe('the relay');

  home.registerLampInCloud();
  await letAppReact();
  expect(home.receiverOfCommands()).toBe('the cloud');
});
