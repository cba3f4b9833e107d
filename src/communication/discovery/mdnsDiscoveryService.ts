import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { type MdnsService, onMdnsService, startMdnsScan, stopMdnsScan } from '#/platform/mdns';

const SERVICE_TYPE = '_pmrrest._tcp';
const DEFAULT_SCAN_TIMEOUT_IN_MS = 8000;
const TAG = 'MdnsDiscoveryService';

type ServiceHandler = (service: MdnsService) => unknown;

let handler: ServiceHandler | null = null;
let stopTimer: ReturnType<typeof setTimeout> | undefined;

const logFailure = (error: unknown) => logger.error(TAG, 'error', describeFailure(error));

/** A later result still arrives when one could not be dealt with. */
async function handleService(service: MdnsService): Promise<void> {
  logger.log(TAG, 'resolved', service.txt.productName, service.addresses[0]);
  try {
    await handler?.(service);
  } catch (error) {
    logFailure(error);
  }
}

const scan = () => void startMdnsScan(SERVICE_TYPE).catch(logFailure);

/**
 * Looks for the devices that announce their local REST interface. One search runs at a time; each
 * new one reports again whoever is there, so the handler has to bear repetitions.
 */
export const mdnsDiscoveryService = {
  /** Later calls replace the handler and search for nothing. */
  registerScan(take: ServiceHandler): void {
    const isFirst = handler === null;
    handler = take;
    if (!isFirst) return;
    onMdnsService(SERVICE_TYPE, (service) => void handleService(service));
    mdnsDiscoveryService.scanNetworkWithTimeOut();
  },

  scanNetworkWithTimeOut(timeout = DEFAULT_SCAN_TIMEOUT_IN_MS): void {
    scan();
    clearTimeout(stopTimer);
    stopTimer = setTimeout(mdnsDiscoveryService.stopScan, timeout);
  },

  /** A stop that was already due still comes. */
  scanNetworkUntilStopCommand: scan,

  refreshScan(): void {
    mdnsDiscoveryService.stopScan();
    scan();
  },

  stopScan(): void {
    clearTimeout(stopTimer);
    stopTimer = undefined;
    stopMdnsScan(SERVICE_TYPE).catch(logFailure);
  },
};
