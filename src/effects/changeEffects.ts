import { cloudService } from '#/communication/cloud/api/cloudService';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { isAwakeSince } from '#/communication/cloud/sync/hasSlept';
import { keptLists } from '#/communication/cloud/sync/homeLists';
import { givesWay } from '#/communication/cloud/sync/joinRecords';
import { receiveEffects } from '#/communication/cloud/sync/receiveEffects';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { routineState } from '#/control/routines/routineState';
import { getAccountToken } from '#/core/account/accountSlice';
import { joinSaved } from '#/core/joinEdit';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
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

const findStored = (id: number): Effect | undefined =>
  getAllEffects(getState()).find((effect) => effect.id === id);

/** By these two effects of one number are told apart: the rest a cloud may add or leave out. */
const identityOf = ({ label, colors, commands }: Effect) => ({ label, colors, commands });

export const isSameEffect = (one: Effect, other: Effect): boolean =>
  sameData(identityOf(one), identityOf(other));

let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Changes one of the user's effects in the cloud, and only then here. What other phones have done
 * meanwhile is asked for first. Answers whether all went well; of a refusal the user has been told by
 * then, anything else fails. Each change waits for the one before: two new effects would get one number.
 */
export function changeEffects(api: EffectApi, plan: EffectPlan): Promise<boolean> {
  const token = getAccountToken(getState());
  const change = lastChange.then(() => changeNow(api, plan, token));
  lastChange = change.catch(() => {});
  return change;
}

async function changeNow(api: EffectApi, plan: EffectPlan, token: string): Promise<boolean> {
  const isSameUser = () => getAccountToken(getState()) === token;
  if (!isSameUser()) return false;
  const askedAt = Date.now();
  const given = await api.getEffects();
  if (!given || !isSameUser()) return false;
  const effects = receiveEffects(given, { askedAt });
  const change = plan(effects.filter(getUsable));
  const id = typeof change === 'number' ? change : change.id;
  const before = effects.find((effect) => effect.id === id);
  if (typeof change !== 'number' && !before) return addEffect(api, change, isSameUser);

  const saved = typeof change === 'number' ? undefined : change;
  const sentAt = Date.now();
  // An empty answer is a good one. Never the whole list: a save that is given up may arrive later and
  // would undo what came between.
  const answer = await (saved ? api.addUpdateEffects([saved]) : api.deleteEffects([id]));
  if (answer === undefined || !isSameUser()) return false;
  store(id, before, saved, sentAt);
  if (before && saved?.commands !== before.commands) routineState.updateSceneOnAllDevices(id);
  if (saved) void sendWhatCameBetween(token, saved, sentAt);
  return true;
}

async function addEffect(api: EffectApi, effect: Effect, isSameUser: () => boolean): Promise<boolean> {
  for (let [added, saved] = [effect, [effect]]; ; ) {
    const sentAt = Date.now();
    if ((await api.addUpdateEffects(saved)) === undefined || !isSameUser()) return false;
    const stored = findStored(added.id);
    if (!stored || isSameEffect(stored, added) || !givesWay(added, stored)) {
      store(added.id, undefined, added, sentAt);
      return true;
    }
    // Another phone's new effect has got the number meanwhile, and lost its place in the cloud to this one.
    added = { ...added, id: findFreeNumber(added.air_purifier ? 'scenarios' : 'effects') };
    saved = [stored, added];
  }
}

/** As the user's change, and nothing more than that: this phone will stand up for it. */
function store(id: number, before: Effect | undefined, saved: Effect | undefined, sentAt: number): void {
  const stored = findStored(id);
  const { base, result } = joinSaved(before, saved, stored, keptLists.effects);
  if (!sameData(base, stored)) {
    const effects = getAllEffects(getState());
    const changed = effects.flatMap((effect) => (effect === stored ? (base ?? []) : effect));
    dispatch(effectActions.setEffects(!stored && base ? [...changed, base] : changed));
  }
  if (base && result) {
    // An update leaves what it does not name.
    const gone = Object.fromEntries(Object.keys(base).map((field) => [field, undefined]));
    dispatch(asSaved(effectActions.updateEffect({ ...gone, ...result }), sentAt));
  } else if (result) dispatch(asSaved(effectActions.addEffect(result), sentAt));
  else if (base) dispatch(asSaved(effectActions.deleteEffect(id), sentAt));
}

/**
 * The upload of an effect has undone in the cloud what other phones have saved while it was on its way. A phone
 * that has slept since has yet to hear what they made of that.
 */
export async function sendWhatCameBetween(token: string, saved: Effect, sentAt: number): Promise<void> {
  for (let sent: Effect | undefined = saved; getAccountToken(getState()) === token; ) {
    const stored = findStored(saved.id);
    if (sameData(stored, sent) || !isAwakeSince(sentAt)) return;
    try {
      if (stored) await cloudService.addUpdateEffects(token, [stored]);
      else await cloudService.deleteEffects(token, [saved.id]);
    } catch (error) {
      return warnS('changeEffects', 'The cloud lacks what other phones have changed', describeFailure(error));
    }
    sent = stored;
  }
}
