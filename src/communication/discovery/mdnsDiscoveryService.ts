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
 * Searches for devices that announce their local REST interface. Only one search runs at a time. Each new search
 * reports all devices again, so the handler must tolerate repetitions.
 */
export const mdnsDiscoveryService = {
  /** Starts a search on the first call. Later calls only replace the handler. */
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

  /** The timeout of an earlier search stops this search, too. */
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
