import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { dispatch, getState } from '#/core/store/storeAccess';
import {
  getIsMusicActive,
  getIsMusicSyncSupported,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { canUseMicrophone } from '#/platform/microphone';

/** Keeps the store up to date with the microphone permission. */
export function useMusicSyncMicrophoneValidation(): void {
  const isActive = useSelector(getIsMusicActive);
  const isSupported = useSelector(getIsMusicSyncSupported);
  useEffect(() => {
    canUseMicrophone().then(validateMusicSyncSupport, () => {}); // if the permission is unknown, nothing changes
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
