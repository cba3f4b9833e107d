import { createLock } from '#/communication/clients/createLock';
import { getAccountToken } from '#/core/account/accountSlice';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { isAnyDeviceUpdating } from '#/devices/devicesSlice';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { formatFullDate } from '#/i18n/dates';
import { onAppStateChange } from '#/platform/appState';
import { documents } from '#/platform/documents';
import { onFileServerLost, startFileServer, stopFileServer } from '#/platform/fileServer';
import { getWifiName } from '#/platform/network';
import { randomBytes } from '#/platform/random';

const TAG = 'HTTPServerManager';
const PORT = 49159;
/** The phone's address while it isn't connected to any network. */
const NO_NETWORK = '127.0.0.1';

/** Runs a file server on the phone, from which devices at home download their firmware images. */
class HTTPServerManager {
  isStarted = false;
  #isReadyToPing = false;
  #origin = '';
  /** Changes with each start of the server, because it is sent unencrypted. */
  #sessionToken = '';
  readonly #inTurn = createLock();

  /** Restarts the server when the user returns to the app, and notices when the phone has stopped it. */
  followPhone(): void {
    onFileServerLost(() => this.#forget());
    onAppStateChange((state) => {
      // The server must not restart while a device may be downloading its image.
      if (state === 'active' && !isAnyDeviceUpdating(getState())) void this.refreshServer();
    });
  }

  /** Starts the server if the user is logged in and the phone isn't in a new device's Wi-Fi. Never rejects. */
  startServer = (): Promise<void> => this.#inTurn(() => this.#start());
  /** Never rejects. */
  stopServer = (): Promise<void> => this.#inTurn(() => this.#stop());

  refreshServer = (): Promise<void> =>
    this.#inTurn(async () => {
      await this.#stop();
      await this.#start();
    });

  getOrigin = (): string => this.#origin;
  isPingReady = (): boolean => this.#isReadyToPing;
  getSessionToken = (): string => this.#sessionToken;

  async #start(): Promise<void> {
    if (this.isStarted || !getAccountToken(getState())) return;
    // If the Wi-Fi's name can't be read, the server starts anyway.
    const wifiName = await getWifiName().catch(() => undefined);
    if (wifiName === null || wifiName === '' || wifiName?.includes(SSID_PREFIX)) return;
    try {
      const token = Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('');
      const hostname = await startFileServer(PORT, token);
      if (hostname === NO_NETWORK) return await stopFileServer();
      this.isStarted = true;
      this.#sessionToken = token;
      this.#origin = `http://${hostname}:${PORT}`;
      logger.log(TAG, `Server started at origin: ${this.#origin}/`);
      await documents.write('ping.json', this.generatePingPayload());
      this.#isReadyToPing = this.isStarted;
    } catch (error) {
      logger.error(TAG, 'error', describeFailure(error));
    }
  }

  async #stop(): Promise<void> {
    if (!this.isStarted) return;
    this.#forget();
    await stopFileServer().catch((error) => logger.error(TAG, 'stopServer', describeFailure(error)));
  }

  #forget(): void {
    this.isStarted = false;
    this.#isReadyToPing = false;
    this.#origin = '';
    this.#sessionToken = '';
  }

  generatePingPayload(): string {
    const timestamp = Date.now();
    const date = formatFullDate(new Date(timestamp));
    return JSON.stringify({ message: 'Server Started', timestamp, date });
  }
}

export const httpServerManager = new HTTPServerManager();
