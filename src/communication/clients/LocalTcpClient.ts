import { concatBytes } from '@noble/ciphers/utils.js';
import { limitDepth } from '#/core/limitDepth';
import { logS, warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { ageOf, sleep } from '#/core/time';
import type { TcpSocket } from '#/platform/tcp';
import { connectionTimeouts } from '../connectionTimeouts';
import { aesDecrypt, aesEncrypt } from '../framing/aes';
import { envelope, extract, PacketType, pad } from '../framing/packet';
import { CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { Delivery, DeliveryOutcome } from '../pendingCommands/route';
import { BaseDeviceClient } from './BaseDeviceClient';
import type { LocalTcpClientOptions } from './clientOptions';
import type { CloudFallbackApi } from './cloudDeviceApi';
import { createLock } from './createLock';
import { createDeadline } from './deadline';
import { type DisconnectOptions, DisconnectReason } from './disconnectReason';
import { ExpectedAnswers } from './ExpectedAnswers';
import { isMessage, readOutcome } from './readOutcome';
import { sendOverCloud } from './sendOverCloud';

const TAG = 'LocalClient';
const TRACE_TAG = 'LocalTcpClient';

/** The types of messages that every device answers. */
const answeredTypes: readonly unknown[] = [CommandType.ROUTINE, MessageType.REQUEST];

/** Whitespace that the devices' JSON parser can't read: all but spaces and line breaks. */
const unreadableWhitespace = /[^\S \r\n]/g;

/** Removes the token from a firmware URL, for logs. Anyone who has the token can read this phone's files. */
const withoutToken = (message: DeviceMessage): DeviceMessage =>
  typeof message.url === 'string' ? { ...message, url: message.url.replace(/\?.*/, '') } : message;

const decoder = new TextDecoder();

/**
 * The encrypted link that a device has opened to the app. All packets in one direction form a single cipher chain, so
 * they must be encrypted and decrypted strictly in order.
 */
export class LocalTcpClient extends BaseDeviceClient {
  readonly ipAddress: string;
  readonly #socket: TcpSocket;
  readonly #aesKey: string;
  readonly #fallBackApi: CloudFallbackApi | undefined;
  readonly keepsOrder = true;
  readonly #answers = new ExpectedAnswers();
  readonly #sendInTurn = createLock();
  readonly #receiveInTurn = createLock();
  readonly #ignoreEnd: () => void;
  #sendingIV: Uint8Array;
  #receivingIV: Uint8Array;
  #lastReceivedAt = Date.now();
  /**
   * Whether a message has arrived that was encrypted with the device's key. Until then, nothing from this link counts,
   * because anyone can claim to be the device.
   */
  #isAuthenticated = false;
  readonly #onAuthenticated: LocalTcpClientOptions['onAuthenticated'];
  /** Received bytes that don't form a complete packet yet. */
  #received: Uint8Array = new Uint8Array();
  readonly #pongDeadline = createDeadline(connectionTimeouts.pong, () => {
    logger.error(TAG, 'ping timeout');
    this.disconnect({ disconnectReason: DisconnectReason.PING_FAIL });
  });
  /**
   * Pings the device if an answer is overdue. Otherwise, a lost device would go unnoticed, because the socket still
   * accepts messages.
   */
  readonly #answerDeadline = createDeadline(connectionTimeouts.localAnswer, () => void this.ping());

  constructor(options: LocalTcpClientOptions) {
    super(options);
    this.ipAddress = options.ipAddress;
    this.#socket = options.nativeClient;
    this.#aesKey = options.device.aesKey ?? '';
    this.#fallBackApi = options.fallBackApi;
    this.#sendingIV = options.initialSendingIV;
    this.#receivingIV = options.initialReceivingIV;
    this.#onAuthenticated = options.onAuthenticated;
    logger.log('LOCAL CLIENT', 'created');

    this.#ignoreEnd = this.#socket.onClose((error) => {
      if (error) logS(TAG, 'tcp socket connection', error.message);
      const { TCP_SOCKET_CLOSED, TCP_SOCKET_ERROR } = DisconnectReason;
      this.disconnect({ disconnectReason: error ? TCP_SOCKET_ERROR : TCP_SOCKET_CLOSED });
    });
    const receive = (chunk: Uint8Array) => {
      if (this.#isAuthenticated) this.#extendDeadlines();
      void this.#receiveInTurn(() => this.#processChunk(chunk));
    };
    this.#answerDeadline.start(); // ends the link if the device doesn't prove its identity in time
    if (options.receivedBytes) receive(options.receivedBytes);
    this.#socket.onData(receive);
  }

  /** Restarts the running deadlines, because any data is a sign of life. */
  #extendDeadlines(): void {
    this.#lastReceivedAt = Date.now();
    for (const deadline of [this.#pongDeadline, this.#answerDeadline])
      if (deadline.isRunning) deadline.start();
  }

  /**
   * Updates the deadlines when a message arrives. Since the message proves that the link works, a missing pong may now
   * take as long as any other answer.
   */
  #updateDeadlines({ type }: DeviceMessage): void {
    const owesPong = this.#pongDeadline.isRunning && type !== MessageType.PONG;
    this.#pongDeadline.stop();
    if (owesPong || this.#answers.isWaiting) this.#answerDeadline.start();
    else this.#answerDeadline.stop();
  }

  get isPinging(): boolean {
    return this.#pongDeadline.isRunning;
  }

  get isSilent(): boolean {
    return !this.isPinging && ageOf(this.#lastReceivedAt) >= connectionTimeouts.silence;
  }

  async send(message: DeviceMessage, options?: SendOptions): Promise<void> {
    if (options?.isOptimisticOnly) return this.updateUIStateFromGenericCommand(message);
    if (!answeredTypes.includes(message.type)) {
      await this.#tryToWrite(message, options);
    } else {
      void this.submitCommand(message, options);
      await this.#sendInTurn(async () => {});
    }
    this.updateLatestSendCommandTimeStamp();
  }

  async deliver({
    message,
    options,
    onAnswer,
    getRest,
    dropStaleValues,
  }: Delivery): Promise<DeliveryOutcome> {
    const isRoutine = message.type === CommandType.ROUTINE;
    const toRequest = (wantedValues: DeviceMessage) =>
      isRoutine ? wantedValues : this.withAction({ type: MessageType.REQUEST, ...wantedValues }, 'set');
    try {
      const { outcome } = await this.#write(toRequest(message), options, dropStaleValues);
      const known = await outcome;
      if (known !== 'lost') return known;
    } catch (error) {
      logger.error(TAG, 'deliver', describeFailure(error));
    }
    const rest = getRest();
    if (!rest) return 'lost';
    const answer = await (isRoutine
      ? sendOverCloud(TRACE_TAG, this.#fallBackApi, this.device, 'sendCommand', rest)
      : sendOverCloud(TRACE_TAG, this.#fallBackApi, this.device, 'setDeviceState', {
          payload: toRequest(rest),
        }));
    onAnswer?.(answer);
    return readOutcome(answer);
  }

  async request(): Promise<void> {
    if (!this.#hasEnded) await this.#tryToWrite(this.withAction({ type: MessageType.REQUEST }, 'get'));
  }

  async ping(): Promise<void> {
    this.trace(TRACE_TAG, `ping over local tcp client disconnect_timeout=${connectionTimeouts.pong}`);
    const written = this.#tryToWrite({ type: MessageType.PING });
    // Start the timeout before the write has ended, because a frozen device may never accept the message.
    this.#pongDeadline.start();
    await written;
  }

  override disconnect(options?: DisconnectOptions): void {
    this.#stopWaiting();
    this.#socket.destroy();
    this.trace(TRACE_TAG, 'Socket destroyed calling disconnect handler');
    super.disconnect(options);
  }

  override release(): void {
    super.release();
    this.#stopWaiting();
    if (this.#socket.isClosed) return;
    this.#sendInTurn(() => this.#socket.end()).catch(() => {}); // the socket is already closed
    setTimeout(() => this.#socket.destroy(), connectionTimeouts.release);
  }

  /** Does nothing. This link has no REST paths, and `request` fetches the whole state. */
  async readDataFromSpecificEndpoint(): Promise<void> {}

  /** Starts an update. Its outcome is known only when the device reconnects and reports its firmware version. */
  async updateFW(url: string): Promise<undefined> {
    if (!(await this.#tryToWrite({ type: MessageType.FW_UPDATE, url }))) return;
    await sleep(connectionTimeouts.updateDisconnect);
    this.disconnect({ disconnectReason: DisconnectReason.FW_UPDATE });
  }

  #stopWaiting(): void {
    this.#ignoreEnd();
    this.#pongDeadline.stop();
    this.#answerDeadline.stop();
    this.#answers.failAll();
  }

  /** Sends a message, without trying another route if that fails. Returns whether it was sent. */
  async #tryToWrite(message: DeviceMessage, options?: SendOptions): Promise<boolean> {
    try {
      await this.#write(message, options);
      return true;
    } catch {
      return false; // `#write` has logged the error
    }
  }

  /**
   * Sends a message. The timestamp is added to the message object itself, so that a routine command keeps it if it is
   * resent through the cloud.
   */
  async #write(
    message: DeviceMessage,
    options?: SendOptions,
    dropStaleValues: Delivery['dropStaleValues'] = (answer) => this.dropStaleValues(answer),
  ): Promise<{ outcome: Promise<DeliveryOutcome> }> {
    try {
      if (options?.transitionTime !== undefined) message.transitionTime = options.transitionTime;
      message.ts = Date.now();
      logger.log('LOCAL CLIENT', 'SENT', withoutToken(message));
      const text = pad(JSON.stringify(message).replace(unreadableWhitespace, ''));
      this.trace(TRACE_TAG, 'Sending message', { message: withoutToken(message) });
      return await this.#sendInTurn(async () => {
        const { data, iv } = await aesEncrypt(text, this.#aesKey, this.#sendingIV);
        const packet = envelope(data, PacketType.ENCRYPTED);
        // Continue the cipher chain only now. If the message is too long, `envelope` throws, and no packet is sent.
        this.#sendingIV = iv;
        const waits = answeredTypes.includes(message.type) && !this.#hasEnded;
        if (waits && !this.#answerDeadline.isRunning) this.#answerDeadline.start();
        const outcome = this.#expectAnswer(message, dropStaleValues);
        await this.#socket.write(packet);
        return { outcome };
      });
    } catch (error) {
      const { message: reason } = describeFailure(error);
      this.trace(TRACE_TAG, 'Socket write error', { error: reason });
      logger.error(TAG, 'writeToSocket', reason);
      this.#handleException(reason);
      throw error;
    }
  }

  async #expectAnswer(
    { type }: DeviceMessage,
    dropStaleValues: Delivery['dropStaleValues'],
  ): Promise<DeliveryOutcome> {
    if (type !== MessageType.PING)
      return this.#answers.expect(dropStaleValues, !answeredTypes.includes(type));
    this.#answers.expectPong();
    return 'lost';
  }

  #handleException(reason: string): void {
    if (!reason.includes('Socket is closed')) return;
    logger.warn(TAG, 'Socket is closed. Disconnecting...');
    this.disconnect({ disconnectReason: DisconnectReason.TCP_SOCKET_CLOSED });
  }

  async #processChunk(chunk: Uint8Array): Promise<void> {
    this.#received = this.#received.length > 0 ? concatBytes(this.#received, chunk) : chunk;
    while (this.#received.length > 0 && !this.#hasEnded) {
      const { isComplete, type, data, remainingData } = extract(this.#received);
      if (!isComplete) return;
      this.#received = remainingData ?? new Uint8Array();
      await this.#handlePacket(type, data);
    }
  }

  /** Whether the link has ended. Anything that still arrives is ignored. */
  get #hasEnded(): boolean {
    return this.isReleased || this.#socket.isClosed;
  }

  async #handlePacket(type: number, payload: Uint8Array): Promise<void> {
    if (type === PacketType.PLAIN && this.#isAuthenticated) await this.#parseMessage(payload);
    if (type !== PacketType.ENCRYPTED) return;
    const decrypted = await this.#decrypt(payload);
    if (decrypted) await this.#parseMessage(decrypted);
  }

  /** Closes the link if a packet can't be decrypted, because all later ones couldn't be decrypted either. */
  async #decrypt(payload: Uint8Array): Promise<Uint8Array | undefined> {
    try {
      const { data, iv } = await aesDecrypt(payload, this.#aesKey, this.#receivingIV);
      this.#receivingIV = iv;
      return data;
    } catch (error) {
      warnS(TAG, 'during decryption', error);
      this.disconnect({ disconnectReason: DisconnectReason.ENCRYPTION_FAIL });
    }
  }

  async #confirmIdentity(): Promise<void> {
    this.#isAuthenticated = true;
    this.#extendDeadlines();
    await this.#onAuthenticated?.();
  }

  async #parseMessage(bytes: Uint8Array): Promise<void> {
    const text = decoder.decode(bytes);
    try {
      const message: unknown = limitDepth(JSON.parse(text));
      if (!isMessage(message)) throw new TypeError("The device's message is not an object");
      if (!this.#isAuthenticated) await this.#confirmIdentity();
      if (this.#hasEnded) return;
      if (message.type === MessageType.PONG) this.#answers.takePong();
      const isAnswer = message.type !== MessageType.PONG && message.type !== MessageType.STATE_CHANGE;
      const news = isAnswer ? this.#answers.take(message) : this.dropStaleValues(message);
      this.#updateDeadlines(message);
      if (message.type === MessageType.STATUS || message.type === MessageType.STATE_CHANGE) {
        this.publishState(news);
      }
      this.handleStateResponse({ ...news });
      if ('error' in message) this.handleErrorResponse(message.error);
      this.trace(TRACE_TAG, 'Socket on data called for response', { message });
    } catch (error) {
      const { message: reason } = describeFailure(error);
      this.trace(TRACE_TAG, 'JSON parse error', { error: reason, text });
      warnS(TAG, 'parsing message', reason, text);
      logger.error(TAG, 'parseMessage', reason);
    }
  }
}
