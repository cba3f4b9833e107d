import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import { cloudService } from '../api/cloudService';
import { isAwakeSince } from './hasSlept';
import { receiveEffects } from './receiveEffects';

/** Whose effects this phone holds. */
let owner = '';

/** When they were asked for last. */
let readAt = 0;

/** A phone that has slept since may lack what others have made. */
export const isAwakeSinceRead = (): boolean => isAwakeSince(readAt);

/** Whether the store holds the user's effects as they are. */
export const knowsEffects = (token: string): boolean => owner === token && isAwakeSinceRead();

/** Brings the store up to date with the effects in the cloud; fails when they cannot be read. */
export async function readEffects(token: string): Promise<void> {
  const before = getAllEffects(getState());
  const askedAt = Date.now();
  const effects = await cloudService.getEffects(token).catch((error) => {
    owner = '';
    throw error;
  });
  if (getAccountToken(getState()) !== token) return; // they belong to a user who has left
  // What another phone has told meanwhile may be missing from the answer.
  if (getAllEffects(getState()) !== before) return readEffects(token);
  receiveEffects(effects, { askedAt });
  owner = token;
  readAt = askedAt;
}
