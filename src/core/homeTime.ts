import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { dispatch, getState } from './store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from './time';

/*
 * Phones of one home write down for each other when something was changed, and when it ends. Their own clocks may be
 * off, by minutes or by hours. So they go by the cloud's, which each of its answers names.
 */

export interface HomeClock {
  /** By how much this phone's clock is ahead of the cloud's, as far as its answers tell. */
  ahead: number;
  /** When the cloud last said so, by this phone's clock. */
  heardAt: number;
}

declare module './store/storeAccess' {
  interface StoreState {
    homeClock: HomeClock;
  }
}

/** For the next start, which may have no cloud to ask. A logout leaves it: it is the phone's, not the account's. */
export const homeClockSlice = createSlice({
  name: 'homeClock',
  initialState: { ahead: 0, heardAt: 0 } as HomeClock,
  reducers: { noteHomeClock: (_, { payload }: PayloadAction<HomeClock>) => payload },
});

/** What this run of the app has learned. */
let heard: HomeClock | undefined;

const known = (): HomeClock => heard ?? getState().homeClock;

/** By the home's clock, what this phone has noted by its own; now, unless given. Up to a second off. */
export function homeTime(time = Date.now()): number {
  const { ahead, heardAt } = known();
  // If it is earlier now than then, the clock was set back, and the difference says nothing.
  return Date.now() < heardAt ? time : time - ahead;
}

/** An answer names the second in which it was written, some time between question and answer. */
export function learnHomeTime(date: string | undefined, askedAt: number): void {
  const second = Date.parse(date ?? '');
  if (Number.isNaN(second)) return;
  const heardAt = Date.now();
  const [least, most] = [askedAt - second - 1000, heardAt - second];
  heard = { ahead: Math.min(Math.max(known().ahead, least), most), heardAt };
  const stored = getState().homeClock;
  const isOld = Math.abs(stored.ahead) > 1000 && ageOf(stored.heardAt) > MS_IN_A_MINUTE;
  if (isOld || Math.abs(heard.ahead - stored.ahead) > 1000)
    dispatch(homeClockSlice.actions.noteHomeClock(heard));
}
