import { dispatch } from '#/core/store/storeAccess';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { musicSyncPublisher } from './MusicSyncPublisher';

/** The app says that music sync has ended only when the microphone is off. */
export async function stopMusicSync(): Promise<void> {
  await musicSyncPublisher.stopLiveStream();
  markMusicSyncStopped();
}

export function markMusicSyncStopped(): void {
  dispatch(musicSyncActions.updateAudioRecordingState({ recording: false, paused: false }));
  dispatch(musicSyncActions.setIsActive(false));
}
