import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { keptLists } from '#/communication/cloud/document/homeLists';
import { saveApart } from '#/communication/cloud/sync/saveApart';
import { effectsExchange, tellEffects, withTimes } from '#/communication/cloud/sync/sharedLists';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { routineState } from '#/control/routines/routineState';
import { getAccountToken } from '#/core/account/accountSlice';
import { joinSaved } from '#/core/joinEdit';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getUsable } from '#/devices/effects/effectReader';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';

/** An effect as it is to be from now on, or the number of one that goes. */
type EffectChange = Effect | number;

/** What becomes of the effects as the account has them now. */
export type EffectPlan = (effects: readonly Effect[]) => EffectChange;

type EffectApi = Pick<CloudApi, 'getEffects' | 'addUpdateEffects' | 'deleteEffects'>;

/** The cloud has refused something, and the user knows of it. */
class Refused extends Error {}

async function unlessRefused<T>(call: Promise<T | undefined>): Promise<T> {
  const answer = await call;
  if (answer === undefined) throw new Refused();
  return answer;
}

/** By these two effects of one number are told apart: the rest a cloud may add or leave out. */
const identityOf = ({ label, colors, commands }: Effect) => ({ label, colors, commands });

export const isSameEffect = (one: Effect, other: Effect): boolean =>
  sameData(identityOf(one), identityOf(other));

/**
 * Changes one of the user's effects in the cloud, and only then here. Answers whether all went well; of a
 * refusal the user has been told by then, anything else fails.
 */
export async function changeEffects(api: EffectApi, plan: EffectPlan): Promise<boolean> {
  const user = getAccountToken(getState());
  const isSameUser = () => getAccountToken(getState()) === user;
  try {
    return await effectsExchange.change(
      async () => isSameUser() && (await save(api, plan, isSameUser)),
      () => withTimes(unlessRefused(api.getEffects())),
    );
  } catch (error) {
    if (error instanceof Refused || !isSameUser()) return false;
    throw error;
  }
}

async function save(api: EffectApi, plan: EffectPlan, isSameUser: () => boolean): Promise<boolean> {
  const effects = getAllEffects(getState());
  const change = plan(effects.filter(getUsable));
  const id = typeof change === 'number' ? change : change.id;
  const before = effects.find((effect) => effect.id === id);
  const after = typeof change === 'number' ? undefined : change;
  // Another phone has just removed it, too.
  if (before === after) return true;
  // An empty answer is a good one. Never the whole list: a save that is given up may arrive later and
  // would undo what came between.
  const saved = await saveApart('effects', { token: getAccountToken(getState()), before, after }, (effect) =>
    unlessRefused<unknown>(effect ? api.addUpdateEffects([effect]) : api.deleteEffects([id])),
  );
  if (!isSameUser()) return false;
  store(saved?.id ?? id, before, saved);
  tellEffects(getAllEffects(getState()));
  if (before && saved?.commands !== before.commands) routineState.updateSceneOnAllDevices(id);
  return true;
}

/** Laid over what others have made of it meanwhile. */
function store(id: number, before: Effect | undefined, saved: Effect | undefined): void {
  const stored = getAllEffects(getState()).find((effect) => effect.id === id);
  const { base, result } = joinSaved(before, saved, stored, keptLists.effects);
  if (!sameData(base, stored)) {
    const effects = getAllEffects(getState());
    const changed = effects.flatMap((effect) => (effect === stored ? (base ?? []) : effect));
    dispatch(effectActions.setEffects(!stored && base ? [...changed, base] : changed));
  }
  if (base && result) {
    // An update leaves what it does not name.
    const gone = Object.fromEntries(Object.keys(base).map((field) => [field, undefined]));
    dispatch(asSaved(effectActions.updateEffect({ ...gone, ...result })));
  } else if (result) dispatch(asSaved(effectActions.addEffect(result)));
  else if (base) dispatch(asSaved(effectActions.deleteEffect(id)));
}
