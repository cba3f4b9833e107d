import { dispatch } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';

/**
 * Stores when a scenario that has just started will end. The end is stored with the scenario, so that all screens and
 * phones count down to the same moment.
 */
export function storeScenarioEnd({ id, duration = 0 }: Effect): void {
  dispatch(effectActions.updateEffect({ id, running_until: getCurrentTimestamp() + duration * 60 }));
}

/** Stores that a scenario has stopped. */
export function clearScenarioEnd({ id }: Effect): void {
  dispatch(effectActions.updateEffect({ id, running_until: 0 }));
}
