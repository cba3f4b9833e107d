import { vi } from 'vitest';
import { BaseDeviceClient } from '#/communication/clients/BaseDeviceClient';
import type { DeviceMessage } from '#/communication/clients/deviceClient';
import { applyClientEvent } from '#/communication/connections/applyClientEvent';
import type { Connection } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { accountSlice } from '#/core/account/accountSlice';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, deviceActions, devicesSlice, type RoutineInfo } from '#/devices/devicesSlice';
import { effectsSlice } from '#/devices/effects/effectsSlice';
import { roomsSlice } from '#/devices/roomsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { HomeClock } from '../../../simulated-home/clock';
import { RoutineSlots } from '../../../simulated-home/devices/routineSlots';

const openStore = () =>
  createTestStore([
    accountSlice,
    automationsSlice,
    devicesSlice,
    roomsSlice,
    deviceGroupsSlice,
    routinesSlice,
    timersSlice,
    effectsSlice,
  ]);
let store: ReturnType<typeof openStore>;

/** Milliseconds until a device answers. */
const LATENCY = 5;

/** The link to a device that stores and runs routines like a real one. */
export class TestDevice extends BaseDeviceClient {
  /** All that it was told, in order. */
  readonly heard: DeviceMessage[] = [];
  readonly slots: RoutineSlots;
  readonly did: string[] = [];
  /** Answers in place of the device; null for silence, nothing to leave it to the device. */
  interfere: (message: DeviceMessage) => DeviceMessage | null | undefined = () => undefined;

  constructor(device: DeviceRecord, clock: HomeClock, max: number) {
    super({
      device,
      wsClient: { emit: () => {} },
      onDisconnect: () => {},
      storeDispatcher: applyClientEvent,
      onRoutineListChange: keepRoutineList,
    });
    this.slots = new RoutineSlots({
      clock,
      max,
      keeps: 'local',
      stored: [],
      run: ({ word, numbers }) => this.did.push([word, ...numbers].join(' ')),
      onScene: () => {},
      onChange: () => {},
    });
  }

  async send(message: DeviceMessage): Promise<void> {
    this.heard.push(message);
    const given = this.interfere(message);
    const answer = given === undefined && message.type === 'routine' ? this.slots.handle(message) : given;
    if (!answer) return;
    setTimeout(() => {
      this.handleStateResponse(answer);
      if ('error' in answer) this.handleErrorResponse(answer.error);
    }, LATENCY);
  }

  request = vi.fn(async () => {});
  ping = vi.fn(async () => {});
  readDataFromSpecificEndpoint = vi.fn(async () => 'value');
  updateFW = vi.fn(async () => undefined);

  /** The actions and slots of the routine commands so far, "put 201" and so on; forgets them. */
  takeOrders(): string[] {
    return this.heard.splice(0).map(({ action, id }) => [action, id].filter(Boolean).join(' '));
  }

  /** What it has stored, by slot. */
  get stored(): Record<number, string> {
    return Object.fromEntries(this.slots.stored.map(({ id, commands }) => [id, commands]));
  }
}

function keepRoutineList(localDeviceId: string, routines: RoutineInfo[]): void {
  const routineInfoList = routines.filter(({ id }) => id !== -1);
  store.dispatch(
    deviceActions.updateDevice({ localDeviceId, routineInfoList, routineInfoUpdatedAt: Date.now() }),
  );
}

/** An app without screens, and devices that answer. Time stands still until a test moves it. */
export function openTestHome() {
  vi.useFakeTimers({ now: new Date('2026-06-01T12:00:00Z') });
  store = openStore();
  useConnectionStore.getState().setAllConnections({});
  const clock = new HomeClock();

  const connect = (client: TestDevice, change: Partial<Connection> = {}) =>
    useConnectionStore.getState().setConnection({
      localDeviceId: client.device.localDeviceId,
      type: 'local',
      status: 'connected',
      client,
      ...change,
    });

  return {
    store,
    clock,
    connect,
    /** A lamp of the third revision unless told otherwise, plugged in. */
    addDevice(localDeviceId: string, fields: Partial<DeviceRecord> = {}, max = 12): TestDevice {
      const record: DeviceRecord = {
        localDeviceId,
        productId: ProductIds.E27,
        hardwareRevision: '3',
        onboardingComplete: true,
        ...fields,
      };
      store.dispatch(deviceActions.addDevice(record));
      const client = new TestDevice(record, clock, max);
      connect(client);
      return client;
    },
    record: (localDeviceId: string) => store.getState().devices[localDeviceId]!,
    /** Lets time pass and everybody do what is due. */
    pass: (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds),
    close() {
      clock.stop();
      vi.useRealTimers();
      vi.restoreAllMocks();
    },
  };
}

export type TestHome = ReturnType<typeof openTestHome>;
