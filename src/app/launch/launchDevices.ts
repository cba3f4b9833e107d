import { deviceIpUpdateSignal } from '#/communication/clientSlice';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { checkRoutines } from '#/control/routines/checkRoutines';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { getDeviceList } from '#/devices/devicesSlice';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { getNetStateType } from '#/devices/wifiSlice';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { watchDeadlines } from '#/firmware/watchDeadlines';
import { finishInterruptedSetUps } from '#/onboarding/finishInterruptedSetUps';
import { checkProductIds } from './checkProductIds';

const TAG = 'APP_LAUNCH_MACHINE';

const SCAN_ROUNDS = 3;
const SCAN_ROUND_MS = 2000;
const LAST_SCAN_MS = 3000;
const PAUSE_MS = 2000;
const CLOUD_CONNECTION_CHECK_MS = 7000;

export interface LaunchedConnections {
  /** Opens or refreshes the cloud connections of all devices. */
  initiateCloudConnections(): Promise<unknown>;
  /** Registers devices that the cloud doesn't know yet. */
  enableCloudConnectionOnAllDevices(): Promise<unknown>;
}

type Step = (connections: LaunchedConnections, signal: AbortSignal) => unknown;

/** Each step waits for the previous one, but not for tasks that run in the background. */
const steps: Record<string, Step> = {
  async local_initialization({ initiateCloudConnections }, signal) {
    const netStateType = getNetStateType(getState());
    addTrace(TAG, { title: 'startLocalClientInitialization', data: { netStateType } });
    if (netStateType === 'cellular') return;
    // Connect to the cloud during the search, not only after it. A room shows no status until all its devices have one,
    // and only the cloud can report a device as offline.
    initiateCloudConnections().catch(logFailure('local_initialization'));
    for (let round = 0; round < SCAN_ROUNDS && !signal.aborted; round++) {
      mdnsDiscoveryService.scanNetworkWithTimeOut(SCAN_ROUND_MS);
      await sleep(SCAN_ROUND_MS);
    }
    await sleep(PAUSE_MS);
  },
  cloud_init: ({ initiateCloudConnections }) => initiateCloudConnections(),
  async fetch_latest_updates(_connections, signal) {
    // Watches the deadlines of updates. This begins only now, because devices must be connected to report a result.
    signal.addEventListener('abort', watchDeadlines());
    const refreshUpdates = () => useUpdateQueueStore.getState().refreshIfNeeded(getDeviceList(getState()));
    await refreshUpdates();
    if (useUpdateQueueStore.getState().lastRefresh !== 'failed') return;
    // The check has failed, so the app shows no updates. Checks again once the cloud is back.
    void homeSync.untilRead().then(() => (signal.aborted ? undefined : refreshUpdates()));
  },
  config_update: () => void dispatch(configUpdateSignal()),
  device_ip_update: () => void dispatch(deviceIpUpdateSignal()),
  async check_cloud_device_ids({ enableCloudConnectionOnAllDevices }) {
    enableCloudConnectionOnAllDevices().catch(logFailure('check_cloud_device_ids'));
    await sleep(PAUSE_MS);
  },
  run_cloud_connection_check_interval({ initiateCloudConnections }, signal) {
    const check = () =>
      void initiateCloudConnections().catch(logFailure('run_cloud_connection_check_interval'));
    const timer = setInterval(check, CLOUD_CONNECTION_CHECK_MS);
    signal.addEventListener('abort', () => clearInterval(timer));
  },
  /** Runs in the background, because it may have to wait for the cloud. */
  check_routines: (_connections, signal) =>
    void checkRoutines(
      (commands) => cloudService.sendBatchCommand(getAccountToken(getState()), commands),
      signal,
    ),
  run_system_info_check: checkProductIds,
  finish: () => mdnsDiscoveryService.scanNetworkWithTimeOut(LAST_SCAN_MS),
};

const logFailure = (step: string) => (error: unknown) =>
  warnS('AppLaunchManager', step, describeFailure(error).message);

/**
 * Connects the devices after a start or a login, and checks their cloud connections regularly until the returned
 * function is called. A failed step doesn't stop the next ones.
 */
export function launchDevices(connections: LaunchedConnections): () => void {
  const launch = new AbortController();
  // Forgets the last check for updates. After a login, it would be about another user's home.
  useUpdateQueueStore.setState({ lastRefresh: undefined });
  launch.signal.addEventListener(
    'abort',
    finishInterruptedSetUps(connections.enableCloudConnectionOnAllDevices),
  );
  void runSteps(connections, launch.signal);
  return () => launch.abort();
}

async function runSteps(connections: LaunchedConnections, signal: AbortSignal): Promise<void> {
  for (const [name, step] of Object.entries(steps)) {
    if (signal.aborted) return;
    logger.log(TAG, `Entering Step: ${name}`);
    try {
      await step(connections, signal);
    } catch (error) {
      logFailure(name)(error);
    }
  }
}
