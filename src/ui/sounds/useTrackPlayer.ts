import { useCallback, useSyncExternalStore } from 'react';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from './natureSoundPlayer';

export function useTrackPlayer() {
  const { activeTrack, isPlaying } = useSyncExternalStore(soundPlayer.onChange, soundPlayer.getState);
  return { activeTrack, isPlaying, playMode: activeTrack?.playMode, ...natureSoundPlayer };
}

/** Returns a function that prepares the player. The app calls it once. */
export const useSetupPlayer = () => useCallback(() => soundPlayer.setup(), []);
