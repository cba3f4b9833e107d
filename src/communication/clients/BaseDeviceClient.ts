import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { describeFailure, RequestFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, type DeviceUpdate, getDeviceById } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { CommandRoutineAction, CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { DeviceState } from '../messages/deviceState';
import type { RequestConfig } from '../messages/requestConfig';
import { slotCountSchema, slotListSchema } from '../messages/slotReports';
import { PendingCommands } from '../pendingCommands/PendingCommands';
import type { Delivery, DeliveryOutcome } from '../pendingCommands/route';
import type { ClientEvent } from './clientEvents';
import type { BaseClientOptions } from './clientOptions';
import type { DeviceClient, FirmwareUpdateOutcome } from './deviceClient';
import type { DisconnectOptions } from './disconnectReason';
import { publishState } from './publishState';
import { isErrorField, isMessage } from './readOutcome';

/** Device types whose messages need an action: "set" or "get". */
const typesWithActionField: readonly (string | undefined)[] = [DeviceTypes.ZR2];

/** The error of a command that would start a scene which is no longer wanted. */
const OUTDATED = 'OUTDATED';

/** The number of routine slots on newer boards, whatever maximum they report. */
const ESP_SLOTS = 6;

export abstract class BaseDeviceClient implements DeviceClient {
  readonly device: DeviceRecord;
  readonly isEspDevice: boolean;
  readonly #options: BaseClientOptions;
  readonly #createdAt: number;
  readonly #pendingCommands: PendingCommands;
  #latestSentCommandTimestamp = 0;
  #onSuccess: (() => void) | null = null;
  #onError: ((error: unknown) => void) | null = null;
  #onSlotCount: (() => void) | null = null;
  #isReleased = false;

  constructor(options: BaseClientOptions) {
    this.#options = options;
    this.device = options.device;
    this.isEspDevice = Number.parseInt(options.device.hardwareRevision ?? '', 10) >= 3;
    this.#emit({ type: 'update_slot_track_status', payload: { localDeviceId: this.device.localDeviceId } });
    this.#createdAt = Date.now();
    this.#pendingCommands =
      options.pendingCommandsOf?.(options.device.localDeviceId) ??
      new PendingCommands(
        () => (this.#isReleased ? undefined : this),
        () => options.device.productId,
      );
  }

  abstract send(message: DeviceMessage, options?: SendOptions): Promise<unknown>;
  abstract deliver(delivery: Delivery): Promise<DeliveryOutcome>;
  abstract request(): Promise<void>;
  abstract ping(): Promise<void>;
  abstract readDataFromSpecificEndpoint(config: RequestConfig): Promise<unknown>;
  abstract updateFW(imageUrl: string): Promise<FirmwareUpdateOutcome | undefined>;

  onSuccess(handler: () => void): void {
    this.#onSuccess?.();
    this.#onSuccess = handler;
  }

  onError(handler: (error: unknown) => void): void {
    this.#onError = handler;
  }

  onSlotCount(handler: () => void): void {
    this.#onSlotCount = handler;
  }

  disconnect(options?: DisconnectOptions): void {
    if (!this.#isReleased) this.#options.onDisconnect(this.device, options, this);
  }

  release(): void {
    this.#isReleased = true;
  }

  protected get isReleased(): boolean {
    return this.#isReleased;
  }

  getCreationTime(): number {
    return this.#createdAt;
  }

  getLatestSendCommandTimeStamp(): number {
    return this.#latestSentCommandTimestamp;
  }

  protected updateLatestSendCommandTimeStamp(): void {
    this.#latestSentCommandTimestamp = Date.now();
  }

  /** Call this when the device has answered a ping. */
  protected reportReachable(): void {
    if (!this.#isReleased) this.#options.onConnectionStatusResponse?.(this, true);
  }

  handleStateResponse(answer: DeviceMessage, force = false): void {
    const { type } = answer;
    if (type === MessageType.STATUS || type === MessageType.STATE_CHANGE || force) this.updateUIState(answer);
    if (type === MessageType.SLOT_COUNT) this.#takeSlotCount(answer);
    if (type === MessageType.SUCCESS || type === MessageType.ROUTINE) this.#succeed();
    const slots = type === MessageType.ROUTINE && slotListSchema.safeParse(answer.routines).data;
    if (slots) this.#options.onRoutineListChange?.(this.device.localDeviceId, slots);
  }

  /** Shows a state that was requested from the device, and sends it to other phones that may show a wrong one. */
  protected applyState(state: unknown): void {
    if (!isMessage(state)) return;
    const news = this.dropStaleValues(state);
    this.handleStateResponse(news, true);
    this.correctOtherPhones(news);
  }

  /** Sends a correction to the account's other phones if they may show a wrong state. */
  protected correctOtherPhones(news: DeviceMessage): void {
    const correction = this.#pendingCommands.takeCorrection(news);
    if (correction) this.publishState(correction);
  }

  /** Returns a device's report without the values that the device is about to change. */
  protected dropStaleValues(report: DeviceMessage): DeviceMessage {
    return this.#pendingCommands.dropStaleValues(report);
  }

  #takeSlotCount(answer: DeviceMessage): void {
    const { used, max } = slotCountSchema.safeParse(answer).data ?? {};
    const all = this.isEspDevice ? ESP_SLOTS : max;
    if (used === undefined || all === undefined) return;
    // Newer boards may report more used slots than `ESP_SLOTS`, so the difference may be negative.
    const openSlotCount = Math.max(all - used, 0);
    this.#emit({
      type: 'update_slot_count',
      payload: { openSlotCount, localDeviceId: this.device.localDeviceId },
    });
    const handler = this.#onSlotCount;
    this.#onSlotCount = null;
    handler?.();
  }

  #succeed(): void {
    const handler = this.#onSuccess;
    this.#onSuccess = null;
    handler?.();
  }

  /** Shows the expected state at once, and passes the message to `PendingCommands`, which sends it. */
  protected async submitCommand(
    message: DeviceMessage,
    options?: SendOptions,
    traceTag?: string,
  ): Promise<void> {
    const isRoutine = message.type === CommandType.ROUTINE;
    if (isRoutine && this.#pendingCommands.isOutdated(message))
      return this.handleErrorResponse(OUTDATED, traceTag);
    // Set this before sending: the outcome may take seconds, during which the cloud still reports the old state.
    this.updateLatestSendCommandTimeStamp();
    if (isRoutine) this.updateUIStateFromRoutineCommand(message);
    else this.updateUIStateFromGenericCommand(message);
    const onAnswer = isRoutine ? this.#expectRoutineAnswer(traceTag) : undefined;
    await this.#pendingCommands.submit(message, this, { options, onAnswer });
  }

  /**
   * Creates the handler for the answer to a routine command that is sent over HTTP. Call this before sending, so that
   * a late answer isn't taken for the answer to the next command.
   */
  #expectRoutineAnswer(traceTag?: string): (answer: unknown) => void {
    const waiting = this.#onSuccess;
    return (answer) => {
      if (!isMessage(answer) || this.#onSuccess !== waiting) return;
      const { type, error } = answer;
      const isRefused = type !== MessageType.SUCCESS && (type === MessageType.ERROR || isErrorField(error));
      if (isRefused) this.handleErrorResponse(error, traceTag);
      else this.handleStateResponse(answer);
    };
  }

  protected handleErrorResponse(error: unknown, traceTag = ''): void {
    this.trace(traceTag, 'Data sent but error in response', { error: JSON.stringify(error) });
    if (!error) return;
    const handler = this.#onError;
    this.#onError = null;
    handler?.(error);
  }

  /** Copies the errors from an answer into the device's live state. An empty string clears the last error. */
  protected handleErrorsInState(answer: DeviceMessage): void {
    for (const key of ['error', 'errors']) {
      const value = answer[key];
      if (isErrorField(value) || value === '') this.updateUIState({ [key]: value });
    }
  }

  protected updateUIState(state: DeviceState): void {
    this.#emit({
      type: 'update_device_state',
      payload: { localDeviceId: this.device.localDeviceId, state },
    });
  }

  /** Sends a state to the account's other phones. */
  protected publishState(state: DeviceState): void {
    this.#pendingCommands.takeCorrection(state); // drops a waiting correction, which `state` replaces
    publishState(this.#options.wsClient, this.device.localDeviceId, state);
  }

  /** Shows the expected state here and on the account's other phones, before the device has answered. */
  protected updateUIStateFromGenericCommand(message: DeviceMessage): void {
    const scene = isSceneCommand(message) && { active_scene: message.scene, mode: LampColorMode.CMD };
    this.updateUIState({ ...message, ...scene });
    this.publishState(message);
  }

  /** Updates the state only for commands that play a scene at once. No other routine command changes it. */
  protected updateUIStateFromRoutineCommand(message: DeviceMessage): void {
    const plays = message.action === CommandRoutineAction.PUT || message.action === CommandRoutineAction.RUN;
    if (plays && isSceneCommand(message)) this.updateUIStateFromGenericCommand(message);
  }

  /** Returns a copy of the message, with an action if the device needs one. An existing action is kept. */
  protected withAction(message: DeviceMessage, action: 'set' | 'get'): DeviceMessage {
    const isRequired = typesWithActionField.includes(getDeviceTypeId(this.device.productId));
    return isRequired ? { ...message, action: message.action ?? action } : { ...message };
  }

  updateDeviceInfoInStore(fields: Partial<DeviceUpdate>): void {
    this.#emit({
      type: 'update_device',
      payload: { ...fields, localDeviceId: this.device.localDeviceId },
    });
  }

  handleFirmwareUpdateStateCheck(data: Record<string, unknown>): void {
    this.#emit({
      type: 'handle_fw_update_state_check',
      payload: { ...data, localDeviceId: this.device.localDeviceId },
    });
  }

  /** Returns the device's current record, which may be newer than `device`. */
  protected getDeviceInfoFromStore(): DeviceRecord | undefined {
    return getDeviceById(this.device.localDeviceId)(getState());
  }

  protected logRequestError(error: unknown, traceTag: string, source: string): void {
    const failure = describeFailure(error);
    this.trace(traceTag, 'Network request failed', { source, error: failure });
    logger.error('logRequestError', titleOf(error), failure);
  }

  protected trace(tag: string, title: string, data: Record<string, unknown> = {}): void {
    const { name: deviceName, localDeviceId } = this.device;
    addTrace(tag, { title, data: { deviceName, localDeviceId, ...data } });
  }

  #emit(event: ClientEvent): void {
    this.#options.storeDispatcher?.(event);
  }
}

const isSceneCommand = ({ scene, id }: DeviceMessage): boolean => Boolean(scene) && id === '0';

function titleOf(error: unknown): string {
  if (!(error instanceof RequestFailure)) return 'Request Setup Error';
  return error.answer ? 'Response Error' : 'No Response Received';
}
