import { logger } from '#/core/logging/logger';
import { sleep } from '#/core/time';
import type { DeviceClient } from '../clients/deviceClient';
import { type DisconnectOptions, DisconnectReason } from '../clients/disconnectReason';
import { handleLinkEnd } from '../connections/connectionRules';
import { connectionTimeouts } from '../connectionTimeouts';
import type { CloudConnections } from './cloudConnections';

const TAG = 'ConnectionProvider';

/**
 * Switches a device to the cloud after its link at home has ended. Resolves to false if there was nothing to do: the
 * link was no longer in use, or its end had already been handled.
 */
export const fallBackToCloud = (
  client: DeviceClient,
  options: DisconnectOptions | undefined,
  { initCloudConnection }: CloudConnections,
): Promise<boolean> =>
  handleLinkEnd(client, async () => {
    logger.log(TAG, 'checking cloud state', client.device.name);
    if (options?.disconnectReason === DisconnectReason.WIFI_SWITCH)
      await sleep(connectionTimeouts.wifiChange);
    await initCloudConnection(client.device, true);
    logger.log(TAG, 'cloud state check complete', client.device.name);
  });
