import { getProfile } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import { getState, type StoreState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import { socket } from '../socket/socket';
import { webSocketEffectEmitter, webSocketSnycDataEmitter } from './emitters';
import { homeLists, keptNames, keyOf, type ListName, listNames } from './homeLists';
import type { OwnChanges } from './ownChanges';
import type { SettingsPart } from './settingsDocument';
import { getSettingsSync, isCurrent, isHeardLately } from './settingsSyncSlice';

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
  if (names.length === 0 || !isHeard(after)) return;
  const revised = listNames.filter((name) => names.includes(name));
  tellBoth(listsOf(before, revised), listsOf(after, revised));
  // Every change of the effects is told as it is made: their new list follows by itself.
  if (names.includes('effects')) webSocketEffectEmitter(getProfile(after).smoId!, getAllEffects(before));
}

/** The same to a phone that has missed it, and tells what was removed here once more. */
export function repeatRevision(told: SettingsPart): void {
  const state = getState();
  const { claims } = getSettingsSync(state);
  const isRemoved = (name: ListName) => (record: object) =>
    ownEntry(claims[name] ?? {}, record[keyOf(name) as keyof typeof record])?.kind === 'removed';
  const revised = listNames.filter((name) => (told[name] as object[] | undefined)?.some(isRemoved(name)));
  if (revised.length === 0 || !isHeard(state)) return;
  tellBoth(Object.fromEntries(revised.map((name) => [name, told[name]])), listsOf(state, revised));
}

const isHeard = (state: StoreState): boolean =>
  Boolean(getProfile(state).smoId) && socket.connected && isCurrent(state);

const listsOf = (state: StoreState, names: readonly ListName[]): SettingsPart =>
  Object.fromEntries(names.map((name) => [name, homeLists[name].select(state)]));

function tellBoth(known: SettingsPart, now: SettingsPart): void {
  const smoId = getProfile(getState()).smoId!;
  webSocketSnycDataEmitter(smoId, { ...known, ...announcement });
  if (Object.keys(now).length > 0) webSocketSnycDataEmitter(smoId, now);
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
