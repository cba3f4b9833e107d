import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { espIdf } from '#/platform/espIdf';
import { enforceWifiUsage } from './deviceWifi';
import { onboardingSocketManager } from './onboardingSocketManager';

/**
 * Closes all connections to the new device. Until then, the device can't be found again, and the app reaches neither
 * the home nor the cloud.
 */
export async function disconnectNewDevice(): Promise<void> {
  onboardingSocketManager.destroyPreviousSocket();
  const endings = await Promise.allSettled([espIdf.disconnectDevice(), enforceWifiUsage(false)]);
  for (const ending of endings) {
    if (ending.status === 'rejected')
      warnS('onboarding', 'disconnectNewDevice', describeFailure(ending.reason).message);
  }
}
