/*
 * Resolves once isConnected holds for the device: at once if it already does, otherwise on the
 * first store change that makes it true.
 */
import { useConnectionStore } from './connectionStore';
import { isConnected } from './findLink';

export const untilConnected = (localDeviceId: string): Promise<void> =>
  new Promise((resolve) => {
    if (isConnected(localDeviceId)) return resolve();
    const stop = useConnectionStore.subscribe(() => {
      if (!isConnected(localDeviceId)) return;
      stop();
      resolve();
    });
  });
