import { dispatch, getState, subscribeToStore } from '#/core/store/storeAccess';
import { isSurelyCurrent } from './settingsSyncSlice';
import { readAgainSignal } from './syncSignals';

/** The app reads the cloud by itself when it starts and when the channel opens; by then it should have. */
const PATIENCE_MS = 5_000;

/**
 * Completes once the store holds what other phones have changed, which may take as long as the cloud is
 * away; also when nobody waits any more.
 */
export function untilCurrent(signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const asking = setTimeout(() => dispatch(readAgainSignal()), PATIENCE_MS);
    const look = () => {
      if (!signal?.aborted && !isSurelyCurrent(getState())) return;
      clearTimeout(asking);
      stop();
      signal?.removeEventListener('abort', look);
      resolve();
    };
    const stop = subscribeToStore(look);
    signal?.addEventListener('abort', look);
    look();
  });
}
