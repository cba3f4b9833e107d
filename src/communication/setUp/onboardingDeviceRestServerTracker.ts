import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { connectionTimes } from '../connectionTimes';
import { localRestServices } from '../localRest/localRestServices';

export enum RestServerConnectionState {
  NOT_CONNECTED,
  CONNECTING,
  CONNECTED,
  CONNECTION_SKIPPED_OR_FAILED,
}

const TAG = 'OnboardingDeviceRestServerTracker';
const MAX_HEALTH_CHECK_ATTEMPTS = 3;

let state = RestServerConnectionState.NOT_CONNECTED;
/** Only the newest check may say how it ended. */
let check = {};

function settle(outcome: RestServerConnectionState): void {
  check = {};
  state = outcome;
}

/** Whether the server of the device that is being set up answers yet. */
export const onboardingDeviceRestServerTracker = {
  getServerState: (): RestServerConnectionState => state,

  /** A device that never answered counts as well: its client deals with that. */
  isServerReady: (): boolean =>
    state === RestServerConnectionState.CONNECTED ||
    state === RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED,

  skipHealthCheck: (): void => settle(RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED),

  /** Another device is set up: what is known concerns the last one. */
  reset: (): void => settle(RestServerConnectionState.NOT_CONNECTED),

  async startHealthCheck(accessToken: string, ipAddress: string): Promise<void> {
    const own = {};
    check = own;
    await sleep(connectionTimes.serverStart);
    for (let attempt = 1; check === own; attempt++) {
      logger.log(TAG, 'attempt', attempt);
      try {
        await localRestServices.getDevicePingLocal(accessToken, ipAddress, connectionTimes.serverPing);
        if (check === own) settle(RestServerConnectionState.CONNECTED);
      } catch (error) {
        logger.error(TAG, 'attempt', attempt, describeFailure(error).message);
        if (check !== own) return;
        if (attempt < MAX_HEALTH_CHECK_ATTEMPTS) await sleep(connectionTimes.serverRetry);
        else settle(RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED);
      }
    }
  },
};
