import type { EffectStep } from '#/devices/effects/effectCommands';
import { getStepColor, getTotalTime } from './effectSteps';

interface PreviewStop {
  /** From 0 to 1. */
  at: number;
  color: string;
}

/** Returns the colours of an effect over time. Each step fades from the one before it, and the first from the last. */
export function getPreviewStops(steps: readonly EffectStep[]): PreviewStop[] {
  const lasting = steps.filter(({ duration }) => duration > 0);
  const total = getTotalTime(lasting);
  let start = 0;
  return lasting.flatMap((step, index) => {
    const { duration, transition } = step;
    const before = getStepColor(lasting.at(index - 1)!);
    const color = getStepColor(step);
    const from = start;
    start += duration;
    return [
      { at: from / total, color: before },
      { at: (from + Math.min(transition, duration)) / total, color },
      { at: start / total, color },
    ];
  });
}
