import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { givesWay } from '#/communication/cloud/sync/joinRecords';
import { receiveEffects } from '#/communication/cloud/sync/receiveEffects';
import { getAccountToken } from '#/core/account/accountSlice';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';

/** An effect as it is to be from now on, or the number of one that goes. */
type EffectChange = Effect | number;

/** What becomes of the effects as the account has them now. */
export type EffectPlan = (effects: readonly Effect[]) => EffectChange;

type EffectApi = Pick<CloudApi, 'getEffects' | 'addUpdateEffects' | 'deleteEffects'>;

/**
 * Changes one of the user's effects in the cloud, and only then here. What other phones have done
 * meanwhile is asked for first. Answers whether all went well; of a refusal the user has been told by
 * then, anything else fails.
 */
export async function changeEffects(
  { getEffects, addUpdateEffects, deleteEffects }: EffectApi,
  plan: EffectPlan,
): Promise<boolean> {
  const token = getAccountToken(getState());
  const isSameUser = () => getAccountToken(getState()) === token;
  const askedAt = Date.now();
  const given = await getEffects();
  if (!given || !isSameUser()) return false;
  const effects = receiveEffects(given, { askedAt });
  let change = plan(effects);
  if (typeof change === 'number') {
    if ((await deleteEffects([change])) === undefined || !isSameUser()) return false;
    dispatch(effectActions.deleteEffect(change));
    return true;
  }
  const isNew = !effects.some(({ id }) => id === (change as Effect).id);
  // Never the whole list: a save that is given up may arrive later and would undo what came between.
  for (let saved = [change]; ; ) {
    // An empty answer is a good one.
    if ((await addUpdateEffects(saved)) === undefined || !isSameUser()) return false;
    const { id } = change;
    const stored = getAllEffects(getState()).find((effect) => effect.id === id);
    if (!isNew || !stored || sameData(stored, change)) {
      dispatch(stored ? effectActions.updateEffect(change) : effectActions.addEffect(change));
      return true;
    }
    // Another phone's new effect has got the number meanwhile, and lost its place in the cloud to this one.
    if (!givesWay(change, stored)) {
      dispatch(effectActions.setEffects(getAllEffects(getState()).filter((effect) => effect !== stored)));
      dispatch(effectActions.addEffect(change));
      return true;
    }
    change = { ...change, id: findFreeNumber(change.air_purifier ? 'scenarios' : 'effects') };
    saved = [stored, change];
  }
}
