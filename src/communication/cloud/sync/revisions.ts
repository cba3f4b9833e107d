import { getProfile } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import type { SettingsPart } from '../api/settingsDocument';
import { socket } from '../socket/socket';
import { webSocketEffectEmitter, webSocketSnycDataEmitter } from './emitters';
import { homeLists, keptNames, listNames } from './homeLists';
import type { OwnChanges } from './ownChanges';
import { isCurrent, isHeardLately } from './settingsSyncSlice';

/*
 * A list that lacks another phone's new room was mostly written in ignorance of it, and the room comes
 * back. Someone who sees the room and removes it must not be taken for that. So a phone whose user
 * changes what others have only just made tells two lists, one directly after the other: first the one
 * that it knew, announced by an empty configuration, then its own.
 */

const announcement: SettingsPart = { configuration: {} };

/** To be called with every change of the user, before the others hear of it. */
export function tellRevision(before: StoreState, after: StoreState, changes: OwnChanges): void {
  const names = keptNames.filter((name) =>
    Object.entries(changes[name] ?? {}).some(
      ([id, { kind }]) => kind !== 'new' && isHeardLately(before, name, id),
    ),
  );
  const { smoId } = getProfile(after);
  if (names.length === 0 || !smoId || !socket.connected || !isCurrent(after)) return;
  const revised = listNames.filter((name) => names.includes(name));
  const listsOf = (state: StoreState): SettingsPart =>
    Object.fromEntries(revised.map((name) => [name, homeLists[name].select(state)]));
  webSocketSnycDataEmitter(smoId, { ...listsOf(before), ...announcement });
  if (revised.length > 0) webSocketSnycDataEmitter(smoId, listsOf(after));
  // Every change of the effects is told as it is made: their new list follows by itself.
  if (names.includes('effects')) webSocketEffectEmitter(smoId, getAllEffects(before));
}

/** What the next list was written with knowledge of. */
let known: SettingsPart | undefined;
let knownEffects: readonly Effect[] | 'next' | undefined;

/** Whether the settings only say what their sender knew; `takeKnown` has them for those that follow. */
export function isAnnouncement(settings: SettingsPart): boolean {
  const { configuration, ...lists } = settings;
  if (!configuration || Object.values(configuration).some((value) => value !== undefined)) return false;
  if (Object.keys(lists).length > 0) known = lists;
  else knownEffects = 'next';
  return true;
}

export function takeKnown(): SettingsPart | undefined {
  const taken = known;
  known = undefined;
  return taken;
}

export function isEffectAnnouncement(effects: readonly Effect[]): boolean {
  if (knownEffects !== 'next') return false;
  knownEffects = effects;
  return true;
}

export function takeKnownEffects(): readonly Effect[] | undefined {
  const taken = knownEffects === 'next' ? undefined : knownEffects;
  knownEffects = undefined;
  return taken;
}
