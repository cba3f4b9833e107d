import { logger } from '#/core/logging/logger';
import { sleep } from '#/core/time';
import type { DeviceClient } from '../clients/deviceClient';
import { type DisconnectOptions, DisconnectReason } from '../clients/disconnectReason';
import { endAtHome } from '../connections/connectionRules';
import { connectionTimes } from '../connectionTimes';
import type { CloudConnections } from './cloudConnections';

const TAG = 'ConnectionProvider';

/** A link at home has ended: the cloud may still reach the device. Answers whether the report counted. */
export const leaveHome = (
  client: DeviceClient,
  options: DisconnectOptions | undefined,
  { initCloudConnection }: CloudConnections,
): Promise<boolean> =>
  endAtHome(client, async () => {
    logger.log(TAG, 'checking cloud state', client.device.name);
    if (options?.disconnectReason === DisconnectReason.WIFI_SWITCH) await sleep(connectionTimes.wifiChange);
    await initCloudConnection(client.device, true);
    logger.log(TAG, 'cloud state check complete', client.device.name);
  });
