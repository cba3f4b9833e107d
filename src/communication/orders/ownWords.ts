import { sameData } from '#/core/sameData';
import { ageOf } from '#/core/time';
import { connectionTimes } from '../connectionTimes';
import type { DeviceState } from '../messages/deviceState';

interface Word {
  readonly deviceId: string;
  readonly state: DeviceState;
  readonly at: number;
}

/**
 * What this phone has told the account's phones lately, the oldest first. Some clouds tell it to all of
 * them, the sender included, and name nobody.
 */
let words: Word[] = [];

/** As long as an order lives that they could end. */
const isRecent = ({ at }: Word): boolean => ageOf(at) < connectionTimes.outOfReach;

export function noteOwnWord(deviceId: string, state: DeviceState): void {
  if (words[0] && !isRecent(words[0])) words = words.filter(isRecent);
  words.push({ deviceId, state, at: Date.now() });
}

/** Whether the cloud only repeats this phone's own word, which it does once. */
export function takeOwnWord(deviceId: string, state: DeviceState): boolean {
  const isSame = (word: Word) => isRecent(word) && word.deviceId === deviceId && sameData(word.state, state);
  const place = words.findIndex(isSame);
  if (place >= 0) words.splice(place, 1);
  return place >= 0;
}
