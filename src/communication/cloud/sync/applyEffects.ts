import type { ListTimes } from '#/core/changeTimes';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { findNumberFor, moveAside } from './freeNumbers';
import { receiveList } from './receiveList';

/** Other apps have written the list as well; what has no number is nobody's change and stays as it came. */
const isNumbered = ({ id }: Effect): boolean => typeof id === 'number';

/**
 * Takes the account's effects as they are elsewhere, but for what was changed later. The cloud's own list comes with
 * the time when it was asked for. Their times have come before, with the settings, or come alone.
 */
export function applyEffects(theirs?: readonly Effect[], askedAt?: number, times?: ListTimes): void {
  const effects = getAllEffects(getState());
  const { records, displaced } = receiveList('effects', {
    ...{ theirs: theirs?.filter(isNumbered), mine: effects.filter(isNumbered), times, askedAt },
  });
  const others = (theirs ?? effects).filter((effect) => !isNumbered(effect));
  if (theirs || displaced.length > 0) dispatch(effectActions.setEffects([...records, ...others]));
  moveAside(displaced, findNumberFor, effectActions.addEffect);
}
