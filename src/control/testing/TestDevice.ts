import { vi } from 'vitest';
import { BaseDeviceClient } from '#/communication/clients/BaseDeviceClient';
import { clientBasics } from '#/communication/managers/clientBasics';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import type { Delivery, DeliveryOutcome } from '#/communication/pendingCommands/route';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { HomeClock } from '../../../simulated-home/clock';
import { RoutineSlots } from '../../../simulated-home/devices/routineSlots';

/** How long a device takes to answer, in milliseconds. */
const LATENCY = 5;

type RoutineAction = 'list' | 'put' | 'delete';

/** The link to a simulated device, which stores and runs routines like a real one. */
export class TestDevice extends BaseDeviceClient {
  /** All messages that the device has received, in order. */
  readonly received: DeviceMessage[] = [];
  readonly slots: RoutineSlots;
  readonly executed: string[] = [];
  playingScene: string | null = null;
  /**
   * Answers in place of the device. Null stands for no answer, and undefined leaves the answer to the device. The
   * functions below set this, so each of them ends the effect of the last one.
   */
  overrideAnswer: (message: DeviceMessage) => DeviceMessage | null | undefined = () => undefined;

  constructor(device: DeviceRecord, clock: HomeClock, slotCount: number) {
    super({
      device,
      ...clientBasics({ channel: { emit: () => {} } } as never),
      onDisconnect: () => {},
    });
    this.slots = new RoutineSlots({
      clock,
      max: slotCount,
      utcOffset: () => 0,
      stored: [],
      run: ({ word, numbers }) => this.executed.push([word, ...numbers].join(' ')),
      onScene: (scene) => {
        this.playingScene = scene;
      },
      onChange: () => {},
    });
  }

  async send(message: DeviceMessage): Promise<void> {
    this.received.push(message);
    const given = this.overrideAnswer(message);
    const answer = given === undefined && message.type === 'routine' ? this.slots.handle(message) : given;
    if (!answer) return;
    setTimeout(() => {
      this.handleStateResponse(answer);
      if ('error' in answer) this.handleErrorResponse(answer.error);
    }, LATENCY);
  }

  async deliver({ message }: Delivery): Promise<DeliveryOutcome> {
    await this.send({ type: 'request', ...message });
    return 'taken';
  }

  request = vi.fn(async () => {});
  ping = vi.fn(async () => {});
  readDataFromSpecificEndpoint = vi.fn(async () => 'value');
  updateFW = vi.fn(async () => undefined);

  /** Stores commands in a slot as if another phone had sent them. `scene` is the scene that they play, if any. */
  fillSlot(slot: number, commands: string, scene = ''): void {
    this.slots.handle({ action: 'put', id: String(slot), commands, scene });
  }

  /** Deletes the commands in a slot as if another phone had done so. */
  clearSlot(slot: number): void {
    this.slots.handle({ action: 'delete', id: String(slot) });
  }

  /** Neither carries out nor answers commands any more, by default of any kind. */
  ignore(ignored?: RoutineAction): void {
    this.overrideAnswer = ({ action }) => (!ignored || action === ignored ? null : undefined);
  }

  /** Refuses commands with this error, by default of any kind. */
  refuse(error: string, refused?: RoutineAction): void {
    this.overrideAnswer = ({ action }) =>
      !refused || action === refused ? { type: 'error', error } : undefined;
  }

  /** Carries out commands, but doesn't answer any more. */
  loseAnswers(): void {
    this.overrideAnswer = (message) => {
      this.slots.handle(message);
      return null;
    };
  }

  /** Calls a function when the next command of this kind arrives, before the device carries it out. */
  onNext(expected: RoutineAction, onCommand: () => void): void {
    this.overrideAnswer = ({ action }) => {
      if (action !== expected) return undefined;
      this.recover();
      onCommand();
      return undefined;
    };
  }

  /** Carries out and answers all commands again. */
  recover(): void {
    this.overrideAnswer = () => undefined;
  }

  /** Returns the actions and slots of all routine commands since the last call, such as "put 201". */
  takeCommands(): string[] {
    return this.received.splice(0).map(({ action, id }) => [action, id].filter(Boolean).join(' '));
  }

  /** The commands that the device has stored, by slot. */
  get stored(): Record<number, string> {
    return Object.fromEntries(this.slots.stored.map(({ id, commands }) => [id, commands]));
  }
}
