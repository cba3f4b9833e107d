import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { receiveList } from './receiveList';

/** Other apps have written the list as well; what has no number is nobody's change and stays as it came. */
const isNumbered = ({ id }: Effect): boolean => typeof id === 'number';

/**
 * Takes the account's effects as they are elsewhere, with what was changed here and is not safe yet. The cloud's
 * own list comes with the time when it was asked for.
 */
export function applyEffects(theirs: readonly Effect[], askedAt?: number): void {
  const mine = getAllEffects(getState()).filter(isNumbered);
  const { records } = receiveList('effects', theirs.filter(isNumbered), mine, askedAt);
  dispatch(effectActions.setEffects([...records, ...theirs.filter((effect) => !isNumbered(effect))]));
}
