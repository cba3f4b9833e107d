import { logger } from '#/core/logging/logger';
import { describeFailure, RequestFailure } from '#/core/requests/request';
import { UpdateState } from '#/devices/devicesSlice';
import { connectionTimeouts } from '../connectionTimeouts';
import { CommandType } from '../messages/commands';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Delivery, DeliveryOutcome } from '../pendingCommands/route';
import { BaseDeviceClient } from './BaseDeviceClient';
import type { CloudClientOptions } from './clientOptions';
import type { CloudDeviceApi } from './cloudDeviceApi';
import type { FirmwareUpdateOutcome, Outcome } from './deviceClient';
import { isMessage, isPong, readOutcome } from './readOutcome';

const TAG = 'CloudClient';

/** Whether a request got no answer, or only a gateway timeout. The request may still have reached the device. */
const hasNoAnswer = (error: unknown): boolean =>
  error instanceof RequestFailure && (!error.answer || error.answer.status === 504);

const fieldOf = (answer: unknown, key: string): unknown => (isMessage(answer) ? answer[key] : undefined);

/** The link to a device that only the cloud can reach. The device's own reports arrive over the websocket. */
export class CloudClient extends BaseDeviceClient {
  readonly #api: CloudDeviceApi;

  constructor(options: CloudClientOptions) {
    super(options);
    this.#api = options.nativeClient;
  }

  get #cloudDeviceId(): string | undefined {
    return this.device.cloudDeviceId || undefined;
  }

  async send(message: DeviceMessage, options: SendOptions = {}): Promise<unknown> {
    const id = this.#cloudDeviceId;
    if (!id || !message) return;
    try {
      if (options.httpRequestConfig) {
        return await this.#sendToPath(id, options.httpRequestConfig, message, options);
      }
      await this.submitCommand(message, options, TAG);
      if (message.type !== CommandType.ROUTINE)
        this.trace(TAG, 'Sending message', { cloudDeviceId: id, message });
    } catch (error) {
      logger.error(TAG, 'send', describeFailure(error));
    }
  }

  async deliver(delivery: Delivery): Promise<DeliveryOutcome> {
    const id = this.#cloudDeviceId;
    if (!id) return 'lost';
    const isRoutine = delivery.message.type === CommandType.ROUTINE;
    const outcome = isRoutine
      ? await this.#deliverRoutineCommand(id, delivery)
      : await this.#deliverStateWrite(id, delivery);
    this.updateLatestSendCommandTimeStamp();
    return outcome;
  }

  async request(): Promise<void> {
    const id = this.#cloudDeviceId;
    if (!id) return;
    const { data, error } = await this.#api.getDeviceState(id);
    if (error) await this.#handleRequestError(error, 'request');
    else this.applyState(data);
  }

  async ping(): Promise<void> {
    const id = this.#cloudDeviceId;
    if (!id) return;
    const { data, error } = await this.#api.getDevicePing(id);
    if (error) {
      logger.error(TAG, 'PING_ERROR', describeFailure(error));
      this.logRequestError(error, TAG, 'ping');
      this.disconnect();
    } else if (isPong(data)) {
      logger.log(TAG, 'PING_SUCCESS', data);
      this.reportReachable();
    } else if (isMessage(data) && readOutcome(data) === 'lost') this.disconnect();
  }

  async readDataFromSpecificEndpoint(config: RequestConfig): Promise<unknown> {
    const answer = await this.#api.sendRestCommand(this.#cloudDeviceId ?? '', config);
    if (isMessage(answer)) this.handleStateResponse(answer, true);
    return answer;
  }

  async getSystemInfoLegacy(): Promise<Outcome | undefined> {
    return this.#cloudDeviceId ? this.#api.getDeviceInfo(this.#cloudDeviceId) : undefined;
  }

  async updateFW(imageUrl: string): Promise<FirmwareUpdateOutcome> {
    const id = this.#cloudDeviceId;
    if (!id) return { updateState: UpdateState.Error };
    try {
      const target = this.getDeviceInfoFromStore()?.firmwareUpdateTargetVersion;
      const { error } = await this.#api.updateFW(id, { url: imageUrl });
      // Even without an answer, the device may be installing the update. Only its version shows that.
      if (error && !hasNoAnswer(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, connectionTimeouts.cloudInstallation));
      const version = await this.#readVersion(id);
      const isInstalled = !!version && version.toLowerCase() === target?.toLowerCase();
      return { updateState: isInstalled ? UpdateState.Installed : UpdateState.Error };
    } catch (error) {
      this.logRequestError(error, TAG, 'updateFW');
      return { updateState: UpdateState.Error };
    }
  }

  /** Newer boards report their version in the system information, older ones in their state. */
  async #readVersion(id: string): Promise<string | undefined> {
    const reported = this.isEspDevice
      ? fieldOf((await this.#api.getDeviceInfo(id)).data, 'app_ver')
      : undefined;
    const version = reported || fieldOf((await this.#api.getDeviceState(id)).data, 'fwversion');
    return typeof version === 'string' ? version : undefined;
  }

  async #sendToPath(
    id: string,
    config: RequestConfig,
    data: DeviceMessage,
    { ignoreStateSetterFlag }: SendOptions,
  ): Promise<unknown> {
    if (!ignoreStateSetterFlag) this.updateUIState(data);
    return this.#api.sendRestCommand(id, { ...config, data });
  }

  async #deliverRoutineCommand(id: string, { message, onAnswer }: Delivery): Promise<DeliveryOutcome> {
    let answer: unknown;
    try {
      answer = await this.#api.sendCommand(id, message);
      if (!isMessage(answer)) throw new Error("The cloud's response contains no answer from the device");
    } catch (error) {
      const tested = this.#handleRequestError(error, 'sendRoutineCommand');
      // The app may show a scene that hasn't started, so request the device's real state.
      void tested.then(() => (this.isReleased ? undefined : this.request()));
      return 'lost';
    }
    this.trace(TAG, 'Message(routine command) sent over cloud client', {
      cloudDeviceId: id,
      message,
      answer,
    });
    const outcome = readOutcome(answer);
    if (outcome === 'lost') this.disconnect();
    else onAnswer?.(answer);
    return outcome;
  }

  async #deliverStateWrite(id: string, { message }: Delivery): Promise<DeliveryOutcome> {
    let answer: unknown;
    try {
      answer = await this.#api.setDeviceState(id, { payload: this.withAction(message, 'set') });
    } catch (error) {
      void this.#handleRequestError(error, 'sendGenericCommand');
      return 'lost';
    }
    this.trace(TAG, 'Message(generic command) sent over cloud client', {
      cloudDeviceId: id,
      message,
      answer,
    });
    // An empty answer counts as a success.
    if (!isMessage(answer)) return 'taken';
    const outcome = readOutcome(answer);
    if (outcome === 'lost') this.disconnect();
    else this.handleErrorsInState(answer);
    return outcome;
  }

  /**
   * Pings the device after a failed request, to find out whether the device or the cloud has failed. A device that is
   * installing an update isn't pinged, because it is offline anyway.
   */
  async #handleRequestError(error: unknown, source: string): Promise<void> {
    this.logRequestError(error, TAG, source);
    const { updateState } = this.getDeviceInfoFromStore() ?? this.device;
    if (updateState === UpdateState.Installing) return;
    logger.log(TAG, 'pinging after a failed request', source);
    await this.ping();
  }
}
