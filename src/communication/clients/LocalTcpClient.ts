import { concatBytes } from '@noble/ciphers/utils.js';
import { limitDepth } from '#/core/limitDepth';
import { logS, warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { ageOf, sleep } from '#/core/time';
import type { TcpSocket } from '#/platform/tcp';
import { connectionTimes } from '../connectionTimes';
import { aesDecrypt, aesEncrypt } from '../framing/aes';
import { envelope, extract, PacketType, pad } from '../framing/packet';
import { CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { Delivery, DeliveryOutcome } from '../orders/route';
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

/** Messages that every device answers. */
const questions: readonly unknown[] = [CommandType.ROUTINE, MessageType.REQUEST];

/** Blanks other than the plain one, which the devices' JSON parser does not know. */
const foreignBlanks = /[^\S \r\n]/g;

/** For logs: the link to a new firmware opens this phone's files to whoever has read it. */
const withoutToken = (message: DeviceMessage): DeviceMessage =>
  typeof message.url === 'string' ? { ...message, url: message.url.replace(/\?.*/, '') } : message;

const decoder = new TextDecoder();

/**
 * The encrypted link that a device opened to the app. Each direction is one cipher chain over all
 * its packets, so packets are sent, and received ones read, strictly one after the other.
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
  #heardAt = Date.now();
  /** Anybody can name a device; until a message was written with its key, nothing said here counts. */
  #isProven = false;
  readonly #onProven: LocalTcpClientOptions['onProven'];
  /** Received bytes that are no whole packet yet. */
  #received: Uint8Array = new Uint8Array();
  readonly #pong = createDeadline(connectionTimes.pong, () => {
    logger.error(TAG, 'ping timeout');
    this.disconnect({ disconnectReason: DisconnectReason.PING_FAIL });
  });
  /** A socket takes messages for a device that has vanished: silence is all there is to notice. */
  readonly #answer = createDeadline(connectionTimes.localAnswer, () => void this.ping());

  constructor(options: LocalTcpClientOptions) {
    super(options);
    this.ipAddress = options.ipAddress;
    this.#socket = options.nativeClient;
    this.#aesKey = options.device.aesKey ?? '';
    this.#fallBackApi = options.fallBackApi;
    this.#sendingIV = options.initialSendingIV;
    this.#receivingIV = options.initialReceivingIV;
    this.#onProven = options.onProven;
    logger.log('LOCAL CLIENT', 'created');

    this.#ignoreEnd = this.#socket.onClose((error) => {
      if (error) logS(TAG, 'tcp socket connection', error.message);
      const { TCP_SOCKET_CLOSED, TCP_SOCKET_ERROR } = DisconnectReason;
      this.disconnect({ disconnectReason: error ? TCP_SOCKET_ERROR : TCP_SOCKET_CLOSED });
    });
    const receive = (chunk: Uint8Array) => {
      if (this.#isProven) this.#noteLife();
      void this.#receiveInTurn(() => this.#processChunk(chunk));
    };
    this.#answer.start(); // whoever proves nothing leaves
    if (options.receivedBytes) receive(options.receivedBytes);
    this.#socket.onData(receive);
  }

  /** Whatever arrives is a sign of life: what the device still owes an answer gets its time anew. */
  #noteLife(): void {
    this.#heardAt = Date.now();
    for (const deadline of [this.#pong, this.#answer]) if (deadline.isRunning) deadline.start();
  }

  /** A slow device may say something else before its pong, and is given the time of a question then. */
  #noteMessage({ type }: DeviceMessage): void {
    const owesPong = this.#pong.isRunning && type !== MessageType.PONG;
    this.#pong.stop();
    if (owesPong || this.#answers.isWaiting) this.#answer.start();
    else this.#answer.stop();
  }

  get isPinging(): boolean {
    return this.#pong.isRunning;
  }

  get isSilent(): boolean {
    return !this.isPinging && ageOf(this.#heardAt) >= connectionTimes.silence;
  }

  async send(message: DeviceMessage, options?: SendOptions): Promise<void> {
    if (options?.isOptimisticOnly) return this.updateUIStateFromGenericCommand(message);
    if (!questions.includes(message.type)) {
      await this.#tryToWrite(message, options);
    } else {
      void this.order(message, options);
      await this.#sendInTurn(async () => {});
    }
    this.updateLatestSendCommandTimeStamp();
  }

  async carry({ message, options, takeAnswer, getRest, getNews }: Delivery): Promise<DeliveryOutcome> {
    const isRoutine = message.type === CommandType.ROUTINE;
    const address = (wantedValues: DeviceMessage) =>
      isRoutine ? wantedValues : this.withAction({ type: MessageType.REQUEST, ...wantedValues }, 'set');
    try {
      const { outcome } = await this.#write(address(message), options, getNews);
      const known = await outcome;
      if (known !== 'lost') return known;
    } catch (error) {
      logger.error(TAG, 'carry', describeFailure(error));
    }
    const rest = getRest();
    if (!rest) return 'lost';
    const answer = await (isRoutine
      ? sendOverCloud(TRACE_TAG, this.#fallBackApi, this.device, 'sendCommand', rest)
      : sendOverCloud(TRACE_TAG, this.#fallBackApi, this.device, 'setDeviceState', {
          payload: address(rest),
        }));
    takeAnswer?.(answer);
    return readOutcome(answer);
  }

  async request(): Promise<void> {
    if (!this.#isOver) await this.#tryToWrite(this.withAction({ type: MessageType.REQUEST }, 'get'));
  }

  async ping(): Promise<void> {
    this.trace(TRACE_TAG, `ping over local tcp client disconnect_timeout=${connectionTimes.pong}`);
    const written = this.#tryToWrite({ type: MessageType.PING });
    // A frozen device may not even take the message, so the time runs from here.
    this.#pong.start();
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
    this.#sendInTurn(() => this.#socket.end()).catch(() => {}); // gone already
    setTimeout(() => this.#socket.destroy(), connectionTimes.release);
  }

  /** Nothing to read there: the whole state comes with `request`. */
  async readDataFromSpecificEndpoint(): Promise<void> {}

  /** The outcome shows when the device connects again and names its firmware. */
  async updateFW(url: string): Promise<undefined> {
    if (!(await this.#tryToWrite({ type: MessageType.FW_UPDATE, url }))) return;
    await sleep(connectionTimes.updateDisconnect);
    this.disconnect({ disconnectReason: DisconnectReason.FW_UPDATE });
  }

  #stopWaiting(): void {
    this.#ignoreEnd();
    this.#pong.stop();
    this.#answer.stop();
    this.#answers.giveUp();
  }

  /** For messages that no other route takes over: tells whether it left. */
  async #tryToWrite(message: DeviceMessage, options?: SendOptions): Promise<boolean> {
    try {
      await this.#write(message, options);
      return true;
    } catch {
      return false; // `#write` has logged it
    }
  }

  /** Stamps the message itself, so that the cloud gets a routine command with the same time. */
  async #write(
    message: DeviceMessage,
    options?: SendOptions,
    getNews: Delivery['getNews'] = (answer) => this.getNews(answer),
  ): Promise<{ outcome: Promise<DeliveryOutcome> }> {
    try {
      if (options?.transitionTime !== undefined) message.transitionTime = options.transitionTime;
      message.ts = Date.now();
      logger.log('LOCAL CLIENT', 'SENT', withoutToken(message));
      const text = pad(JSON.stringify(message).replace(foreignBlanks, ''));
      this.trace(TRACE_TAG, 'Sending message', { message: withoutToken(message) });
      return await this.#sendInTurn(async () => {
        const { data, iv } = await aesEncrypt(text, this.#aesKey, this.#sendingIV);
        const packet = envelope(data, PacketType.ENCRYPTED);
        // Only now: a message too long for a packet must not break the chain for those after it.
        this.#sendingIV = iv;
        const waits = questions.includes(message.type) && !this.#isOver;
        if (waits && !this.#answer.isRunning) this.#answer.start();
        const outcome = this.#expectAnswer(message, getNews);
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

  async #expectAnswer({ type }: DeviceMessage, getNews: Delivery['getNews']): Promise<DeliveryOutcome> {
    if (type !== MessageType.PING) return this.#answers.expect(getNews, !questions.includes(type));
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
    while (this.#received.length > 0 && !this.#isOver) {
      const { isComplete, type, data, remainingData } = extract(this.#received);
      if (!isComplete) return;
      this.#received = remainingData ?? new Uint8Array();
      await this.#handlePacket(type, data);
    }
  }

  /** What still arrives on a link that ended is no news. */
  get #isOver(): boolean {
    return this.isReleased || this.#socket.isClosed;
  }

  async #handlePacket(type: number, payload: Uint8Array): Promise<void> {
    if (type === PacketType.PLAIN && this.#isProven) await this.#parseMessage(payload);
    if (type !== PacketType.ENCRYPTED) return;
    const decrypted = await this.#decrypt(payload);
    if (decrypted) await this.#parseMessage(decrypted);
  }

  /** A packet that cannot be read ends the link: nothing behind it could be read either. */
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

  async #takeProof(): Promise<void> {
    this.#isProven = true;
    this.#noteLife();
    await this.#onProven?.();
  }

  async #parseMessage(bytes: Uint8Array): Promise<void> {
    const text = decoder.decode(bytes);
    try {
      const message: unknown = limitDepth(JSON.parse(text));
      if (!isMessage(message)) throw new TypeError('The device sent no record');
      if (!this.#isProven) await this.#takeProof();
      if (this.#isOver) return;
      if (message.type === MessageType.PONG) this.#answers.takePong();
      const isAnswer = message.type !== MessageType.PONG && message.type !== MessageType.STATE_CHANGE;
      const news = isAnswer ? this.#answers.take(message) : this.getNews(message);
      this.#noteMessage(message);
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
