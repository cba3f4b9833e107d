import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { dispatch, getState } from '#/core/store/storeAccess';
import {
  getIsMusicActive,
  getIsMusicSyncSupported,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { canUseMicrophone } from '#/platform/microphone';

/** Keeps what the app knows of the microphone in line with what the user has allowed. */
export function useMusicSyncMicrophoneValidation(): void {
  const isActive = useSelector(getIsMusicActive);
  const isSupported = useSelector(getIsMusicSyncSupported);
  useEffect(() => {
    canUseMicrophone().then(validateMusicSyncSupport, () => {}); // unknown: everything stays as it was
  }, [isActive, isSupported]);
}

function validateMusicSyncSupport(hasSupport: boolean): void {
  const isActive = getIsMusicActive(getState());
  const isSupported = getIsMusicSyncSupported(getState());
  if ((isSupported || isActive) && !hasSupport) {
    dispatch(musicSyncActions.setIsActive(false));
    dispatch(musicSyncActions.setIsSupported(false));
  } else if (!isSupported && hasSupport) {
    dispatch(musicSyncActions.setIsSupported(true));
  }
}
