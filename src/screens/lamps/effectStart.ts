import { useRef } from 'react';
import { isExpired } from '#/communication/pendingCommands/commandRules';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import type { EffectControl } from '#/effects/playing/useEffectControl';

/** How long to wait for another tap before an effect starts, in milliseconds. Only the effect tapped last is played. */
const DEBOUNCE_MS = 300;

export type Debounce = (run: () => void) => void;

/**
 * Returns a function that debounces callbacks: of several in quick succession, it runs only the last. It runs none if
 * the phone has slept in the meantime, since the user no longer expects it. Must be called outside of components, so
 * that renders don't lose the timer.
 */
export function createDebounce(delay = DEBOUNCE_MS): Debounce {
  let timer: ReturnType<typeof setTimeout>;
  return (run) => {
    const requestedAt = Date.now();
    clearTimeout(timer);
    timer = setTimeout(() => !isExpired(requestedAt) && run(), delay);
  };
}

interface EffectStartOptions {
  debounce: Debounce;
  control: EffectControl | undefined;
  mode: LampColorMode;
  /** The id of the running effect, as reported by the lamps. */
  activeScene: unknown;
}

/** Returns a function that plays an effect, unless that effect was started here and is still running. */
export function useEffectStart({ debounce, control, mode, activeScene }: EffectStartOptions) {
  const lastStarted = useRef(-1);
  return (effect: Effect) => {
    const isRunning = mode === LampColorMode.SCENE && String(activeScene) === String(effect.id);
    if (isRunning && lastStarted.current === effect.id) return;
    debounce(async () => {
      await control?.(effect);
      lastStarted.current = effect.id;
    });
  };
}
