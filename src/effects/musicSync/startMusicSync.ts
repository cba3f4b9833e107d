import { logS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import {
  audioStreamSignal,
  getMusicSyncAudioStreamSensitivity,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { canUseMicrophone } from '#/platform/microphone';
import type { AudioColor } from './MusicSyncAudioWave';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { markMusicSyncStopped } from './stopMusicSync';

/** Resolves to false if the app may not use the microphone, or if music sync was stopped in the meantime. */
export async function startMusicSync(show: (color: AudioColor) => void): Promise<boolean> {
  if (!(await canUseMicrophone())) {
    logS('startMusicSync', 'Unable to play audio: no microphone permissions');
    return false;
  }
  const hasBegun = await musicSyncPublisher.startLiveStream(
    (color) => dispatch(audioStreamSignal(color)),
    getMusicSyncAudioStreamSensitivity(getState()),
    markMusicSyncStopped,
  );
  if (!hasBegun) return false;
  dispatch(musicSyncActions.setIsActive(true));
  musicSyncPublisher.onPublish(show);
  dispatch(musicSyncActions.updateAudioRecordingState({ recording: true, paused: false }));
  return true;
}
