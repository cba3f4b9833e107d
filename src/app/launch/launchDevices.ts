import { deviceIpUpdateSignal } from '#/communication/clientSlice';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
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
import { finishLeftSetUps } from '#/onboarding/finishLeftSetUps';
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
  /** Registers devices with the cloud that it does not know yet. */
  enableCloudConnectionOnAllDevices(): Promise<unknown>;
}

type Step = (connections: LaunchedConnections, signal: AbortSignal) => unknown;

/** The steps in their order. Each waits for the one before; what they only set off goes on beside them. */
const steps: Record<string, Step> = {
  async local_initialization({ initiateCloudConnections }, signal) {
    const netStateType = getNetStateType(getState());
    addTrace(TAG, { title: 'startLocalClientInitialization', data: { netStateType } });
    if (netStateType === 'cellular') return;
    // Beside the search: a device that is off would keep its whole room waiting for the end of it.
    initiateCloudConnections().catch(report('local_initialization'));
    for (let round = 0; round < SCAN_ROUNDS && !signal.aborted; round++) {
      mdnsDiscoveryService.scanNetworkWithTimeOut(SCAN_ROUND_MS);
      await sleep(SCAN_ROUND_MS);
    }
    await sleep(PAUSE_MS);
  },
  cloud_init: ({ initiateCloudConnections }) => initiateCloudConnections(),
  async fetch_latest_updates(_connections, signal) {
    // Not before: a device that nobody has connected yet can't say how its update ended.
    signal.addEventListener('abort', watchDeadlines());
    const ask = () => useUpdateQueueStore.getState().refreshOnce(getDeviceList(getState()));
    await ask();
    if (useUpdateQueueStore.getState().lastRefresh !== 'failed') return;
    // Beside the other steps: until the cloud is there again, the app would say that there are none.
    void homeExchange.untilRead().then(() => (signal.aborted ? undefined : ask()));
  },
  config_update: () => void dispatch(configUpdateSignal()),
  device_ip_update: () => void dispatch(deviceIpUpdateSignal()),
  async check_cloud_device_ids({ enableCloudConnectionOnAllDevices }) {
    enableCloudConnectionOnAllDevices().catch(report('check_cloud_device_ids'));
    await sleep(PAUSE_MS);
  },
  run_cloud_connection_check_interval({ initiateCloudConnections }, signal) {
    const check = () => void initiateCloudConnections().catch(report('run_cloud_connection_check_interval'));
    const timer = setInterval(check, CLOUD_CONNECTION_CHECK_MS);
    signal.addEventListener('abort', () => clearInterval(timer));
  },
  /** It may have to wait for the cloud. */
  check_routines: (_connections, signal) =>
    void checkRoutines(
      (commands) => cloudService.sendBatchCommand(getAccountToken(getState()), commands),
      signal,
    ),
  run_system_info_check: checkProductIds,
  finish: () => mdnsDiscoveryService.scanNetworkWithTimeOut(LAST_SCAN_MS),
};

const report = (step: string) => (error: unknown) =>
  warnS('AppLaunchManager', step, describeFailure(error).message);

/**
 * Brings the devices up after a start or a login, and keeps their cloud connections under watch until
 * the returned function is called. A step that fails is over like any other.
 */
export function launchDevices(connections: LaunchedConnections): () => void {
  const launch = new AbortController();
  // What was asked before a login was about another home.
  useUpdateQueueStore.setState({ lastRefresh: undefined });
  launch.signal.addEventListener('abort', finishLeftSetUps(connections.enableCloudConnectionOnAllDevices));
  void run(connections, launch.signal);
  return () => launch.abort();
}

async function run(connections: LaunchedConnections, signal: AbortSignal): Promise<void> {
  for (const [name, step] of Object.entries(steps)) {
    if (signal.aborted) return;
    logger.log(TAG, `Entering Step: ${name}`);
    try {
      await step(connections, signal);
    } catch (error) {
      report(name)(error);
    }
  }
}
