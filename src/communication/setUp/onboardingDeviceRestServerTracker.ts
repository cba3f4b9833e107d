import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { connectionTimeouts } from '../connectionTimeouts';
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
/** Identifies the latest health check. Earlier ones must not report their result any more. */
let check = {};

function settle(outcome: RestServerConnectionState): void {
  check = {};
  state = outcome;
}

export const onboardingDeviceRestServerTracker = {
  getServerState: (): RestServerConnectionState => state,

  /** Also true if the check has failed or was skipped, so that the app still tries to connect. */
  isServerReady: (): boolean =>
    state === RestServerConnectionState.CONNECTED ||
    state === RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED,

  skipHealthCheck: (): void => settle(RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED),

  /** Call this when another device is set up. The state still refers to the previous one. */
  reset: (): void => settle(RestServerConnectionState.NOT_CONNECTED),

  async startHealthCheck(accessToken: string, ipAddress: string): Promise<void> {
    const own = {};
    check = own;
    await sleep(connectionTimeouts.serverStart);
    for (let attempt = 1; check === own; attempt++) {
      logger.log(TAG, 'attempt', attempt);
      try {
        await localRestServices.getDevicePingLocal(accessToken, ipAddress, connectionTimeouts.serverPing);
        if (check === own) settle(RestServerConnectionState.CONNECTED);
      } catch (error) {
        logger.error(TAG, 'attempt', attempt, describeFailure(error).message);
        if (check !== own) return;
        if (attempt < MAX_HEALTH_CHECK_ATTEMPTS) await sleep(connectionTimeouts.serverRetry);
        else settle(RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED);
      }
    }
  },
};
