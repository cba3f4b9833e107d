import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { UpdateState } from '#/devices/devicesSlice';
import { connectionTimeouts } from '../connectionTimeouts';
import { CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Delivery, DeliveryOutcome } from '../pendingCommands/route';
import { BaseDeviceClient } from './BaseDeviceClient';
import type { LocalRestClientOptions } from './clientOptions';
import type { CloudFallbackApi } from './cloudDeviceApi';
import type { FirmwareUpdateOutcome, Outcome } from './deviceClient';
import type { LocalRestApi } from './localRestApi';
import { isMessage, isPong, readOutcome } from './readOutcome';
import { sendOverCloud } from './sendOverCloud';

const TAG = 'LocalRestClient';

/** No device has this path, so messages for it are sent as ordinary commands. */
const COMMAND_PATH = 'default';

/** The link to a device that serves requests at its own address. No connection is kept open. */
export class LocalRestClient extends BaseDeviceClient {
  readonly #api: LocalRestApi;
  readonly #ipAddress: string | undefined;
  readonly #fallBackApi: CloudFallbackApi | undefined;
  #installingUntil = 0;

  constructor(options: LocalRestClientOptions) {
    super(options);
    this.#api = options.nativeClient;
    this.#ipAddress = options.ipAddress;
    this.#fallBackApi = options.fallBackApi;
  }

  async send(payload: DeviceMessage, options: SendOptions = {}): Promise<unknown> {
    const ipAddress = this.#ipAddress;
    if (!ipAddress) return;
    try {
      if (options.httpRequestConfig) {
        return await this.#sendToPath(ipAddress, options.httpRequestConfig, payload, options);
      }
      await this.submitCommand({ ...payload, ts: Date.now() }, options);
      if (payload.type !== CommandType.ROUTINE) this.trace(TAG, 'Sending message...', { payload });
    } catch (error) {
      logger.error(TAG, 'send', describeFailure(error));
    }
  }

  async deliver(delivery: Delivery): Promise<DeliveryOutcome> {
    const isRoutine = delivery.message.type === CommandType.ROUTINE;
    if (!this.#ipAddress || !(isRoutine || this.#accessToken)) return 'lost';
    const outcome = isRoutine
      ? await this.#deliverRoutineCommand(delivery, this.#ipAddress)
      : await this.#deliverStateWrite(delivery, this.#ipAddress);
    this.updateLatestSendCommandTimeStamp();
    return outcome;
  }

  async request(): Promise<void> {
    if (!this.#ipAddress) return;
    try {
      const command = this.withAction({ type: MessageType.REQUEST }, 'get');
      this.applyState(await this.#api.getDeviceStateLocal(this.#accessToken, this.#ipAddress, command));
    } catch (error) {
      await this.#handleRequestError(error, 'request');
    }
  }

  async ping(): Promise<void> {
    if (!this.#ipAddress || !this.device.accessToken || this.#isInstalling) return;
    try {
      const answer = await this.#api.getDevicePingLocal(this.device.accessToken, this.#ipAddress);
      if (!isPong(answer)) return;
      logger.log(TAG, 'PING_SUCCESS');
      this.reportReachable();
    } catch (error) {
      this.logRequestError(error, TAG, 'ping');
      // The update may have started while the ping was in flight.
      if (this.#isInstalling) return;
      this.trace(TAG, 'Health check failed', { disconnectCalledFrom: 'ping', error: describeFailure(error) });
      this.disconnect();
    }
  }

  async readDataFromSpecificEndpoint(options: RequestConfig): Promise<unknown> {
    const answer = await this.#api.readDataFromDedicatedEndpoint({
      device: this.device,
      ipAddress: this.#ipAddress ?? '',
      options,
    });
    this.applyState(answer);
    return answer;
  }

  async updateFW(imageUrl: string): Promise<FirmwareUpdateOutcome> {
    this.#installingUntil = Number.POSITIVE_INFINITY;
    this.trace(TAG, 'Update started sent over local rest client..disable health check');
    try {
      const { data, error } = await this.#api.updateFirmwareViaREST(
        this.#accessToken,
        this.#ipAddress ?? '',
        imageUrl,
      );
      if (error) throw error;
      if (isMessage(data)) {
        this.trace(TAG, 'Update completed', data);
        if (data.type === MessageType.SUCCESS) {
          this.#installingUntil = Date.now() + connectionTimeouts.installation;
          return { updateState: UpdateState.Installed };
        }
      }
    } catch (error) {
      this.logRequestError(error, TAG, 'updateFW');
    }
    this.#installingUntil = 0;
    return { updateState: (await this.#runsTarget()) ? UpdateState.Installed : UpdateState.Error };
  }

  /** Whether the device runs the new version. It may have installed the update although its answer was lost. */
  async #runsTarget(): Promise<boolean> {
    const { data } = await this.getSystemInfoLegacy();
    const version = isMessage(data) && data.app_ver;
    const target = this.getDeviceInfoFromStore()?.firmwareUpdateTargetVersion;
    return typeof version === 'string' && version.toLowerCase() === target?.toLowerCase();
  }

  async getSystemInfoLegacy(): Promise<Outcome> {
    if (!this.#ipAddress) return { error: 'Ip address missing' };
    return this.#api.getDeviceSystemInfoLegacy(this.#accessToken, this.#ipAddress);
  }

  get #accessToken(): string {
    return this.device.accessToken ?? '';
  }

  get #isInstalling(): boolean {
    return Date.now() < this.#installingUntil;
  }

  async #sendToPath(
    ipAddress: string,
    config: RequestConfig,
    message: DeviceMessage,
    { ignoreStateSetterFlag }: SendOptions,
  ): Promise<unknown> {
    if (!ignoreStateSetterFlag) this.handleStateResponse(this.dropStaleValues(message), true);
    const answer = await this.#api.sendCommandToDedicatedEndpoint({
      device: this.device,
      ipAddress,
      message,
      options: config,
    });
    if (!ignoreStateSetterFlag) this.applyState(answer);
    return answer;
  }

  async #deliverRoutineCommand(
    { message, onAnswer, getRest }: Delivery,
    ipAddress: string,
  ): Promise<DeliveryOutcome> {
    try {
      const response = await this.#api.sendCommandLocal(this.#accessToken, ipAddress, message);
      this.trace(TAG, 'Message(routine command) sent over local rest client', { payload: message, response });
      onAnswer?.(response);
      return readOutcome(response);
    } catch (error) {
      const resent = this.#resendThroughCloud('sendCommand', getRest());
      void this.#handleRequestError(error, 'sendRoutineCommand');
      const answer = await resent;
      onAnswer?.(answer);
      return readOutcome(answer);
    }
  }

  async #deliverStateWrite(
    { message, options, getRest, dropStaleValues }: Delivery,
    ipAddress: string,
  ): Promise<DeliveryOutcome> {
    const ts = Date.now();
    const toRequest = (wantedValues: DeviceMessage) =>
      this.withAction({ type: MessageType.REQUEST, ...wantedValues, ts }, 'set');
    const payload = toRequest(message);
    try {
      const response = await this.#api.sendCommandToDedicatedEndpoint({
        device: this.device,
        ipAddress,
        message: payload,
        options: { path: COMMAND_PATH },
      });
      this.trace(TAG, 'Message(generic command) sent over local rest client', { payload, response });
      if (!isMessage(response)) return 'taken';
      // Don't handle a bare success, or it would be taken for the answer to a routine command that is still waiting.
      const isBareSuccess = payload.type === MessageType.REQUEST && response.type === MessageType.SUCCESS;
      const news = dropStaleValues(response);
      if (!isBareSuccess) this.handleStateResponse(news);
      this.correctOtherPhones(news);
      return readOutcome(response);
    } catch (error) {
      const rest = getRest();
      const resent = this.#resendThroughCloud('setDeviceState', rest && { payload: toRequest(rest) });
      if (!options?.disableOnErrorDisconnection) void this.#handleRequestError(error, 'sendGenericCommand');
      return readOutcome(await resent);
    }
  }

  /** Sends a failed message through the cloud, unless it is no longer wanted. */
  async #resendThroughCloud<K extends keyof CloudFallbackApi>(
    operation: K,
    body: Parameters<CloudFallbackApi[K]>[1] | undefined,
  ): Promise<unknown> {
    return body && sendOverCloud(TAG, this.#fallBackApi, this.device, operation, body);
  }

  /** Pings the device after a failed request, to find out whether the link still works. */
  async #handleRequestError(error: unknown, source: string): Promise<void> {
    this.logRequestError(error, TAG, source);
    await this.ping();
  }
}
