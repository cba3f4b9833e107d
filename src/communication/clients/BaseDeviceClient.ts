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
import { DeviceOrders } from '../orders/DeviceOrders';
import type { Delivery, DeliveryOutcome } from '../orders/route';
import type { ClientEvent } from './clientEvents';
import type { BaseClientOptions } from './clientOptions';
import type { DeviceClient, FirmwareUpdateOutcome } from './deviceClient';
import type { DisconnectOptions } from './disconnectReason';
import { publishState } from './publishState';
import { isErrorField, isMessage } from './readOutcome';

/** Their messages have to say what they want: "set" or "get". */
const typesWithActionField: readonly (string | undefined)[] = [DeviceTypes.ZR2];

/** What a command fails with that something else has replaced. */
const OUTDATED = 'OUTDATED';

/** Slots of the newer boards, whatever maximum they report. */
const ESP_SLOTS = 6;

/** What the links to a device have in common, whatever their route. */
export abstract class BaseDeviceClient implements DeviceClient {
  readonly device: DeviceRecord;
  readonly isEspDevice: boolean;
  readonly #options: BaseClientOptions;
  readonly #createdAt: number;
  readonly #orders: DeviceOrders;
  #latestSentCommandTimestamp = 0;
  #onSuccess: (() => void) | null = null;
  #onError: ((error: unknown) => void) | null = null;
  #onSlotCount: (() => void) | null = null;
  #isReleased = false;

  constructor(options: BaseClientOptions) {
    this.#options = options;
    this.device = options.device;
    this.isEspDevice = Number.parseInt(options.device.hardwareRevision ?? '', 10) >= 3;
    this.#tell({ type: 'update_slot_track_status', payload: { localDeviceId: this.device.localDeviceId } });
    this.#createdAt = Date.now();
    this.#orders =
      options.ordersOf?.(options.device.localDeviceId) ??
      new DeviceOrders(
        () => (this.#isReleased ? undefined : this),
        () => options.device.productId,
      );
  }

  abstract send(message: DeviceMessage, options?: SendOptions): Promise<unknown>;
  abstract carry(delivery: Delivery): Promise<DeliveryOutcome>;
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

  /** The device answered a ping. */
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

  /** Shows a state that the device was asked for. */
  protected takeState(state: unknown): void {
    if (!isMessage(state)) return;
    const news = this.getNews(state);
    this.handleStateResponse(news, true);
    this.correctOthers(news);
  }

  /** Tells the account's other phones where the device has it otherwise than they have heard. */
  protected correctOthers(news: DeviceMessage): void {
    const correction = this.#orders.takeCorrection(news);
    if (correction) this.publishState(correction);
  }

  /** What the device says without being asked for a change, less what it is about to change. */
  protected getNews(report: DeviceMessage): DeviceMessage {
    return this.#orders.getNews(report);
  }

  #takeSlotCount(answer: DeviceMessage): void {
    const { used, max } = slotCountSchema.safeParse(answer).data ?? {};
    const all = this.isEspDevice ? ESP_SLOTS : max;
    if (used === undefined || all === undefined) return;
    // Newer boards may hold more than they are given here.
    const openSlotCount = Math.max(all - used, 0);
    this.#tell({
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

  /** Shows what a message will bring about, and has it carried in the order of all that the device is asked. */
  protected async order(message: DeviceMessage, options?: SendOptions, traceTag?: string): Promise<void> {
    const isRoutine = message.type === CommandType.ROUTINE;
    if (isRoutine && this.#orders.isOutdated(message)) return this.handleErrorResponse(OUTDATED, traceTag);
    // The outcome may take seconds, while others still tell how the device was.
    this.updateLatestSendCommandTimeStamp();
    if (isRoutine) this.updateUIStateFromRoutineCommand(message);
    else this.updateUIStateFromGenericCommand(message);
    const takeAnswer = isRoutine ? this.#expectRoutineAnswer(traceTag) : undefined;
    await this.#orders.give(message, this, { options, takeAnswer });
  }

  /**
   * Asked for before a routine command leaves over HTTP, where each answer belongs to its request. A
   * late one must not reach whoever waits for the next command by then.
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

  /** Errors that came with an answer become part of the live state. */
  protected handleErrorsInState(answer: DeviceMessage): void {
    for (const key of ['error', 'errors']) {
      const value = answer[key];
      if (isErrorField(value) || value === '') this.updateUIState({ [key]: value });
    }
  }

  protected updateUIState(state: DeviceState): void {
    this.#tell({
      type: 'update_device_state',
      payload: { localDeviceId: this.device.localDeviceId, state },
    });
  }

  /** Tells the account's other phones. */
  protected publishState(state: DeviceState): void {
    this.#orders.takeCorrection(state); // they hear it now
    publishState(this.#options.wsClient, this.device.localDeviceId, state);
  }

  /** Shows what a message will bring about before the device has answered. */
  protected updateUIStateFromGenericCommand(message: DeviceMessage): void {
    const scene = isSceneCommand(message) && { active_scene: message.scene, mode: LampColorMode.CMD };
    this.updateUIState({ ...message, ...scene });
    this.publishState(message);
  }

  /** Of the routine commands only those change the state that play a scene at once. */
  protected updateUIStateFromRoutineCommand(message: DeviceMessage): void {
    const plays = message.action === CommandRoutineAction.PUT || message.action === CommandRoutineAction.RUN;
    if (plays && isSceneCommand(message)) this.updateUIStateFromGenericCommand(message);
  }

  /** A copy that says "set" or "get" where the device wants to be told; a message with an action of its own keeps it. */
  protected withAction(message: DeviceMessage, action: 'set' | 'get'): DeviceMessage {
    const isRequired = typesWithActionField.includes(getDeviceTypeId(this.device.productId));
    return isRequired ? { ...message, action: message.action ?? action } : { ...message };
  }

  updateDeviceInfoInStore(fields: Partial<DeviceUpdate>): void {
    this.#tell({
      type: 'update_device',
      payload: { ...fields, localDeviceId: this.device.localDeviceId },
    });
  }

  handleFirmwareUpdateStateCheck(data: Record<string, unknown>): void {
    this.#tell({
      type: 'handle_fw_update_state_check',
      payload: { ...data, localDeviceId: this.device.localDeviceId },
    });
  }

  /** The record of this moment; `device` stays as it was. */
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

  #tell(event: ClientEvent): void {
    this.#options.storeDispatcher?.(event);
  }
}

const isSceneCommand = ({ scene, id }: DeviceMessage): boolean => Boolean(scene) && id === '0';

function titleOf(error: unknown): string {
  if (!(error instanceof RequestFailure)) return 'Request Setup Error';
  return error.answer ? 'Response Error' : 'No Response Received';
}
