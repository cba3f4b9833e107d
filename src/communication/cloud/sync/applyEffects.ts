import type { ListTimes } from '#/core/changeTimes';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { findNumberFor, moveAside } from './freeNumbers';
import { type AskedAt, receiveList } from './receiveList';
import { getSettingsSync } from './settingsSyncSlice';

/** Other apps have written the list as well; what has no number is nobody's change and stays as it came. */
const isNumbered = ({ id }: Effect): boolean => typeof id === 'number';

/**
 * Takes the account's effects as they are elsewhere, but for what was changed later. The cloud's own list comes with
 * the time when it was asked for.
 */
export function applyEffects(theirs: readonly Effect[], askedAt?: number): void {
  const { keepsTimes } = getSettingsSync(getState());
  // Their times stand in the settings document, and are known by now.
  takeEffects(theirs, keepsTimes || askedAt === undefined ? {} : undefined, askedAt);
}

/**
 * What is told of the effects, or only of their times; the other phone or the cloud lacks some of them if this one
 * knows more.
 */
export function takeEffects(
  theirs: readonly Effect[] | undefined,
  times: ListTimes | undefined,
  askedAt: AskedAt,
): { lacksTimes: boolean | undefined } {
  const effects = getAllEffects(getState());
  const given = theirs ?? effects;
  const { records, displaced, lacksTimes } = receiveList('effects', {
    ...{ theirs: theirs?.filter(isNumbered), mine: effects.filter(isNumbered), times, askedAt },
  });
  if (theirs || displaced.length > 0)
    dispatch(effectActions.setEffects([...records, ...given.filter((effect) => !isNumbered(effect))]));
  moveAside(displaced, findNumberFor, effectActions.addEffect);
  return { lacksTimes };
}
