import { useRef } from 'react';
import { isTooOld } from '#/communication/orders/orderRules';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import type { EffectControl } from '#/effects/playing/useEffectControl';

/** Milliseconds for second thoughts: a run of taps plays only the effect tapped last. */
const DELAY = 300;

export type Soon = (run: () => void) => void;

/**
 * Runs the last of several functions. A kind of widgets shares one, which goes on when they have gone. On a
 * phone that was put away in between, nobody expects it any more.
 */
export function createSoon(delay = DELAY): Soon {
  let waiting: ReturnType<typeof setTimeout>;
  return (run) => {
    const askedAt = Date.now();
    clearTimeout(waiting);
    waiting = setTimeout(() => !isTooOld(askedAt) && run(), delay);
  };
}

interface EffectStartOptions {
  soon: Soon;
  control: EffectControl | undefined;
  mode: LampColorMode;
  /** As the lamps report it. */
  activeScene: unknown;
}

/** What a tap on an effect does: nothing while the effect that was started here is still running. */
export function useEffectStart({ soon, control, mode, activeScene }: EffectStartOptions) {
  const lastStarted = useRef(-1);
  return (effect: Effect) => {
    const isRunning = mode === LampColorMode.SCENE && String(activeScene) === String(effect.id);
    if (isRunning && lastStarted.current === effect.id) return;
    soon(async () => {
      await control?.(effect);
      lastStarted.current = effect.id;
    });
  };
}
