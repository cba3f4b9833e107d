import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { syncedLists } from '#/communication/cloud/document/homeLists';
import { saveSeparately } from '#/communication/cloud/sync/saveSeparately';
import { effectsSync, publishEffects, readTimesFirst } from '#/communication/cloud/sync/sharedLists';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { routineCommands } from '#/control/routines/routineCommands';
import { getAccountToken } from '#/core/account/accountSlice';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mergeSaved } from '#/core/mergeEdit';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getReadableEffect } from '#/devices/effects/effectReader';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';

/** The new version of an effect, or the id of an effect to remove. */
type EffectChange = Effect | number;

/** Decides on a change, based on the effects that the account has now. */
export type EffectPlan = (effects: readonly Effect[]) => EffectChange;

type EffectApi = Pick<CloudApi, 'getEffects' | 'addUpdateEffects' | 'deleteEffects'>;

/** Thrown if the cloud refuses a request. The user has already been notified. */
class RefusedError extends Error {}

async function throwIfRefused<T>(call: Promise<T | undefined>): Promise<T> {
  const answer = await call;
  // An empty text is a valid response, so only undefined counts as a refusal.
  if (answer === undefined) throw new RefusedError();
  return answer;
}

/** The fields that distinguish two effects with the same id. The cloud can add or leave out other fields. */
const identityOf = ({ label, colors, commands }: Effect) => ({ label, colors, commands });

export const isSameEffect = (one: Effect, other: Effect): boolean =>
  isDeepEqual(identityOf(one), identityOf(other));

/**
 * Changes one of the user's effects in the cloud, then in the app. Resolves to false if the cloud has refused the
 * change (the user was already notified) or the user has logged out. Rejects if the request fails.
 */
export async function changeEffects(api: EffectApi, plan: EffectPlan): Promise<boolean> {
  const user = getAccountToken(getState());
  const isSameUser = () => getAccountToken(getState()) === user;
  try {
    return await effectsSync.change(
      async () => isSameUser() && (await save(api, plan, isSameUser)),
      () => readTimesFirst(throwIfRefused(api.getEffects())),
    );
  } catch (error) {
    if (error instanceof RefusedError || !isSameUser()) return false;
    throw error;
  }
}

async function save(api: EffectApi, plan: EffectPlan, isSameUser: () => boolean): Promise<boolean> {
  const effects = getAllEffects(getState());
  const change = plan(effects.filter(getReadableEffect));
  const id = typeof change === 'number' ? change : change.id;
  const before = effects.find((effect) => effect.id === id);
  const after = typeof change === 'number' ? undefined : change;
  // Another phone has already removed the effect.
  if (before === after) return true;
  // Only the changed effect is sent. A request that has timed out can still arrive later, and with a whole list, it
  // would undo newer changes.
  const saved = await saveSeparately(
    'effects',
    { token: getAccountToken(getState()), before, after },
    (effect) => throwIfRefused<unknown>(effect ? api.addUpdateEffects([effect]) : api.deleteEffects([id])),
  );
  if (!isSameUser()) return false;
  store(saved?.id ?? id, before, saved);
  publishEffects(getAllEffects(getState()));
  if (before && saved?.commands !== before.commands) routineCommands.updateSceneOnAllDevices(id);
  return true;
}

/** Stores the saved effect, merged with what other phones have changed in the meantime. */
function store(id: number, before: Effect | undefined, saved: Effect | undefined): void {
  const stored = getAllEffects(getState()).find((effect) => effect.id === id);
  const { base, result } = mergeSaved(before, saved, stored, syncedLists.effects);
  if (!isDeepEqual(base, stored)) {
    const effects = getAllEffects(getState());
    const changed = effects.flatMap((effect) => (effect === stored ? (base ?? []) : effect));
    dispatch(effectActions.setEffects(!stored && base ? [...changed, base] : changed));
  }
  if (base && result) {
    // An update keeps the fields that it doesn't contain, so removed fields have to be set to undefined.
    const cleared = Object.fromEntries(Object.keys(base).map((field) => [field, undefined]));
    dispatch(asSaved(effectActions.updateEffect({ ...cleared, ...result })));
  } else if (result) dispatch(asSaved(effectActions.addEffect(result)));
  else if (base) dispatch(asSaved(effectActions.deleteEffect(id)));
}
