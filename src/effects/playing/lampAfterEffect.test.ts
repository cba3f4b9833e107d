import { afterEach, beforeEach, expect, it } from 'vitest';
import { stateRequestsTo } from '../testing/playingHome';
import { type EffectHome, openEffectHome } from './testing/openEffectHome';

// An effect switches a lamp on. Many lamps don't report this, so the app shows them as on without a report.

let home: EffectHome;

beforeEach(() => {
  home = openEffectHome();
});
afterEach(() => home.close());

it('a lamp is shown as on after it has accepted an effect', async () => {
  home.addLamp('lamp');
  expect(home.isShownAsOn('lamp')).toBe(false);

  expect(await home.play('lamp')).toBe('accepted');
  expect(home.isShownAsOn('lamp')).toBe(true);
});

it('a lamp that doesn’t answer isn’t shown as on', async () => {
  const lamp = home.addLamp('lamp');
  lamp.ignore();

  expect(await home.play('lamp')).toBe('failed');
  expect(home.isShownAsOn('lamp')).toBe(false);
});

it('the app requests the state of a lamp that doesn’t answer', async () => {
  const lamp = home.addLamp('lamp');
  lamp.ignore();

  await home.play('lamp');
  expect(stateRequestsTo(lamp)).toHaveLength(1);
});

it('a lamp isn’t shown as on if the user switches it off while the effect starts', async () => {
  home.addLamp('lamp');

  const played = home.play('lamp');
  home.startSwitchingOff('lamp');

  expect(await played).toBe('accepted');
  expect(home.isShownAsOn('lamp')).toBe(false);
});

it('a lamp that was removed can’t play an effect', async () => {
  expect(await home.play('removed lamp')).toBe('failed');
});
