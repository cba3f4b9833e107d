import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { HomeWithReturningLamp } from './testing/HomeWithReturningLamp';

let home: HomeWithReturningLamp;

beforeEach(async () => {
  home = new HomeWithReturningLamp();
  await home.startWithLampInCloud();
});
afterEach(() => home.stop());

describe('a lamp that is connected through the cloud, and begins a handshake at home,', () => {
  it('keeps its connection until the handshake is complete', async () => {
    const cloudConnection = home.connectionTo(home.lamp);

    await home.lampBeginsHandshake();

    expect(home.connectionTo(home.lamp)).toBe(cloudConnection);
  });

  it.each([
    ['hangs up', () => home.hangUp(home.lamp)],
    ['resets its socket', () => home.hangUp(home.lamp, 'reset')],
    ['sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('keeps its connection if it then %s, and can try again', async (_, interruptHandshake) => {
    const cloudConnection = home.connectionTo(home.lamp);

    await home.lampBeginsHandshake();
    await interruptHandshake();
    expect(home.connectionTo(home.lamp)).toBe(cloudConnection);

    await home.lampConnectsAtHome();
    expect(home.routeTo(home.lamp)).toBe('local connected');
  });
});

// At the end of the handshake, a lamp proves that it has the right key. A stranger's device couldn't do that.
describe('a lamp that does not prove its key', () => {
  it('stays connected through the cloud', async () => {
    await home.lampDoesNotProveItsKey();

    expect(home.routeTo(home.lamp)).toBe('cloud connected');
  });

  it('is called 15 times, once a second, so that it connects again', async () => {
    await home.lampDoesNotProveItsKey();

    expect(home.scheduledCalls()).toEqual([{ repeat: 15, interval: 1_000 }]);
  });

  it('is connected at home if it follows the next call, and now proves its key', async () => {
    await home.lampDoesNotProveItsKey();
    await home.lampFollowsNextCall();

    expect(home.routeTo(home.lamp)).toBe('local connected');
  });
});
