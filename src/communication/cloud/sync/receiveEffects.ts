import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { receiveList, type Source } from './receiveList';
import { isEffectAnnouncement, takeKnownEffects } from './revisions';
import { hasUnsavedChanges } from './settingsSyncSlice';
import { saveUnsafeEffectsSignal } from './syncSignals';

/** Other apps have written the list as well; what has no number is nobody's change and stays as it came. */
const isNumbered = ({ id }: Effect): boolean => typeof id === 'number';

/** Takes the account's effects as they are elsewhere, with what was changed here and is not safe yet. */
export function receiveEffects(theirs: readonly Effect[], source: Source<Effect> = {}): Effect[] {
  const mine = getAllEffects(getState()).filter(isNumbered);
  const { records } = receiveList('effects', theirs.filter(isNumbered), mine, source);
  const effects = [...records, ...theirs.filter((effect) => !isNumbered(effect))];
  dispatch(effectActions.setEffects(effects));
  if (hasUnsavedChanges(getState(), ['effects'])) dispatch(saveUnsafeEffectsSignal());
  return effects;
}

/** The list that another phone tells. */
export function receiveToldEffects(effects: readonly Effect[]): void {
  if (!isEffectAnnouncement(effects)) receiveEffects(effects, { known: takeKnownEffects() });
}
