import { dispatch } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';

/**
 * Notes that a scenario has just begun, or runs no more. Its end is kept with it, so that every screen and
 * phone counts down to the same moment.
 */
export function storeScenarioEnd({ id, duration = 0 }: Effect, isRunning: boolean): void {
  const running_until = isRunning ? getCurrentTimestamp() + duration * 60 : 0;
  dispatch(effectActions.updateEffect({ id, running_until }));
}
