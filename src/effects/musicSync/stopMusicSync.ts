import { dispatch } from '#/core/store/storeAccess';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { musicSyncPublisher } from './MusicSyncPublisher';

/** Turns the microphone off first, so that the app never shows music sync as stopped while it is still recording. */
export async function stopMusicSync(): Promise<void> {
  await musicSyncPublisher.stopLiveStream();
  markMusicSyncStopped();
}

export function markMusicSyncStopped(): void {
  dispatch(musicSyncActions.updateAudioRecordingState({ recording: false, paused: false }));
  dispatch(musicSyncActions.setIsActive(false));
}
