import { useCallback, useSyncExternalStore } from 'react';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from './natureSoundPlayer';

/** What the phone's player does, and the ways to play nature sounds on it. */
export function useTrackPlayer() {
  const { activeTrack, isPlaying } = useSyncExternalStore(soundPlayer.onChange, soundPlayer.getState);
  return { activeTrack, isPlaying, playMode: activeTrack?.playMode, ...natureSoundPlayer };
}

/** Prepares the player; the app does so once. */
export const useSetupPlayer = () => useCallback(() => soundPlayer.setup(), []);
