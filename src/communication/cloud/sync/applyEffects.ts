import type { ListTimes } from '#/core/changeTimes';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { findNumberFor, renumberRecords } from './freeNumbers';
import { receiveList } from './receiveList';

/** Other apps write to the same list. Their effects may have no number, and are kept as they are. */
const isNumbered = ({ id }: Effect): boolean => typeof id === 'number';

/**
 * Merges effects from the cloud or another phone with this phone's. The later change wins. `requestedAt` is set if they
 * come from the cloud. The effects and the times of their changes arrive separately, so each call gets only the effects
 * or only the times.
 */
export function applyEffects(theirs?: readonly Effect[], requestedAt?: number, times?: ListTimes): void {
  const effects = getAllEffects(getState());
  const { records, displaced } = receiveList('effects', {
    ...{ theirs: theirs?.filter(isNumbered), mine: effects.filter(isNumbered), times, requestedAt },
  });
  const others = (theirs ?? effects).filter((effect) => !isNumbered(effect));
  if (theirs || displaced.length > 0) dispatch(effectActions.setEffects([...records, ...others]));
  renumberRecords(displaced, findNumberFor, effectActions.addEffect);
}
