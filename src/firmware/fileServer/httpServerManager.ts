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
/** What the phone calls itself when it is in no network. */
const NO_NETWORK = '127.0.0.1';

/** From here devices at home fetch the images that the app has loaded for them. */
class HTTPServerManager {
  isStarted = false;
  #isReadyToPing = false;
  #origin = '';
  /** Drawn anew whenever the server starts; it travels in the open. */
  #sessionToken = '';
  readonly #inTurn = createLock();

  /** Comes back with the app, and knows when the phone has ended the server. */
  followPhone(): void {
    onFileServerLost(() => this.#forget());
    onAppStateChange((state) => {
      // A device may be fetching its image just now.
      if (state === 'active' && !isAnyDeviceUpdating(getState())) void this.refreshServer();
    });
  }

  /** Does nothing while nobody is logged in, away from Wi-Fi and in a device's own network. Never fails. */
  startServer = (): Promise<void> => this.#inTurn(() => this.#start());
  /** Never fails. */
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
    // A name that can't be read forbids nothing.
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
