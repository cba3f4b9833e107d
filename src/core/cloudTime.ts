import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isTime } from './changeTimes';
import { dispatch } from './store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from './time';

/*
 * Times that phones share, such as when a record was changed or a timer ends, use the cloud's clock, because a phone's
 * own clock may be off by minutes or hours. The cloud's time comes from the `Date` header of its responses. The header
 * only has whole seconds, so nothing may depend on a finer resolution.
 */

const SECOND_MS = 1000;

export interface HomeClock {
  /** How many milliseconds this phone's clock is ahead of the cloud's, as far as the cloud's responses show. */
  ahead: number;
  /** When the cloud's time was last received, by this phone's clock. */
  heardAt: number;
}

declare module './store/storeAccess' {
  interface StoreState {
    homeClock: HomeClock;
  }
}

/**
 * The difference from the cloud's clock. It is stored for the next start, when the cloud may not be available. A logout
 * keeps it, since it belongs to the phone and not to the account.
 */
export const homeClockSlice = createSlice({
  name: 'homeClock',
  initialState: { ahead: 0, heardAt: 0 } as HomeClock,
  reducers: { noteHomeClock: (_, { payload }: PayloadAction<HomeClock>) => payload },
});

const initialClock = homeClockSlice.getInitialState();

/** Returns the initial clock if the phone's clock was set back after `heardAt`, because `ahead` is wrong then. */
const resetIfSetBack = (clock: HomeClock): HomeClock =>
  Date.now() < clock.heardAt - SECOND_MS ? initialClock : clock;

// Kept here as well as in the store, because reducers need the cloud time, but can't read the store.
let currentClock = initialClock;
let storedClock = initialClock;

export function restoreHomeClock(clock: HomeClock): HomeClock {
  currentClock = storedClock = resetIfSetBack(clock);
  return currentClock;
}

let latest = 0;

/** Converts a time of this phone's clock to cloud time. Without an argument, returns the current cloud time. */
export function cloudTime(time?: number): number {
  currentClock = resetIfSetBack(currentClock);
  if (time !== undefined) return time - currentClock.ahead;
  const now = Date.now() - currentClock.ahead;
  // Small corrections must not turn the time back, or something that has just ended would be running again.
  if (now > latest || now < latest - SECOND_MS) latest = now;
  return latest;
}

/**
 * Updates the difference between the two clocks from the `Date` header of a response. The header has whole seconds, and
 * the cloud wrote it at some point between the request and the response.
 */
export function updateCloudTime(date: string | undefined, requestedAt: number): void {
  const second = Date.parse(date ?? '');
  const heardAt = Date.now();
  if (!isTime(second) || heardAt < requestedAt) return;
  const [least, most] = [requestedAt - second - SECOND_MS, heardAt - second];
  const ahead = Math.min(Math.max(currentClock.ahead, least), most);
  currentClock = { ahead, heardAt };
  // When the app starts, a time before the stored `heardAt` shows that the phone's clock was set back. To detect small
  // changes as well, `heardAt` is stored every minute while the phone's clock is wrong.
  const isOld = Math.abs(ahead) > SECOND_MS && ageOf(storedClock.heardAt) > MS_IN_A_MINUTE;
  if (!isOld && Math.abs(ahead - storedClock.ahead) <= SECOND_MS) return;
  storedClock = currentClock;
  dispatch(homeClockSlice.actions.noteHomeClock(currentClock));
}
