import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { espIdf } from '#/platform/espIdf';
import { enforceWifiUsage } from './deviceWifi';
import { onboardingSocketManager } from './onboardingSocketManager';

/**
 * Drops every link to the new device. Only then can it be found again, and only then does the app
 * reach the home and the cloud.
 */
export async function leaveDevice(): Promise<void> {
  onboardingSocketManager.destroyPreviousSocket();
  const endings = await Promise.allSettled([espIdf.disconnectDevice(), enforceWifiUsage(false)]);
  for (const ending of endings) {
    if (ending.status === 'rejected')
      warnS('onboarding', 'leaveDevice', describeFailure(ending.reason).message);
  }
}
