import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { vi } from 'vitest';
import type { CloudChannel } from '#/communication/cloud/handleCloudEvents';
import { SocketEvents } from '#/communication/socketEvents';
import type { StoreState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import type { HttpRequest } from '#/platform/http';
import { openEditors } from '../openEditors';
import type { ActingPhone } from '../randomHome/userActions';
import { CUSTOMER, TOKEN, type VirtualCloud } from './VirtualCloud';
import { type Clock, type RunningApp, runAs } from './virtualTime';

/** Imports the app's modules. They hold the app's state, so each phone needs modules of its own. */
const loadApp = async () => ({
  ...(await import('#/core/store/testing/createTestStore')),
  ...(await import('#/core/store/storeAccess')),
  ...(await import('#/core/account/accountSlice')),
  ...(await import('#/core/appSlice')),
  ...(await import('#/core/cloudTime')),
  ...(await import('#/app/slices')),
  ...(await import('#/app/restoreState')),
  ...(await import('#/communication/cloud/handleCloudEvents')),
  ...(await import('#/communication/cloud/sync/noteOwnChanges')),
  ...(await import('#/communication/cloud/sync/sharedLists')),
  ...(await import('#/communication/cloud/sync/syncDataSaga')),
  ...(await import('#/communication/cloud/sync/freeNumbers')),
  ...(await import('#/control/removeDevice')),
  ...(await import('#/devices/devicesSlice')),
  ...(await import('#/devices/deviceGroupsSlice')),
  ...(await import('#/devices/effects/musicSyncSlice')),
  ...(await import('#/devices/roomsSlice')),
  ...(await import('#/devices/schedules/routinesSlice')),
  ...(await import('#/devices/schedules/timersSlice')),
  ...(await import('#/schedules/timers/runTimer')),
  ...(await openEditors()),
});
type App = Awaited<ReturnType<typeof loadApp>>;

const withoutDevices: ActingPhone['routineCommands'] = {
  addRoutineToAllDevices() {},
  updateRoutineOnAllDevices() {},
  deleteRoutineFromAllDevices() {},
};

/** What all phones of a home share. */
export interface SharedParts {
  cloud: VirtualCloud;
  /** The clock of each phone. */
  clocks: ReadonlyMap<string, Clock>;
  /** When the countdown of each timer ends on the lamps, by the timer's id. */
  countdowns: Map<number, number>;
}

/**
 * Starts the parts of the app that share a home with other phones: its store, and the sync with the cloud. If `stored`
 * is given, the phone continues with the state of its last run.
 */
export async function startVirtualPhone(
  name: string,
  { cloud, clocks, countdowns }: SharedParts,
  stored?: StoreState,
) {
  const running: RunningApp = { clock: clocks.get(name)!, isOpen: true };
  const run = <T>(task: () => T): T => runAs(running, task);
  const runOutside = <T>(task: () => T): T => runAs(undefined, task);
  const channel = new VirtualChannel((event, payload) =>
    runOutside(() => cloud.receive(name, event, payload)),
  );
  cloud.receivers.set(name, { receive: (event, payload) => run(() => channel.receive(event, payload)) });

  vi.resetModules();
  vi.doMock('#/communication/cloud/socket/socket', () => ({ socket: channel }));
  vi.doMock('#/platform/appState', () => ({ getAppState: () => 'active', onAppStateChange: () => () => {} }));
  vi.doMock('#/core/environment', async (original) => ({
    ...(await original<typeof import('#/core/environment')>()),
    getApiEndpoint: async () => 'http://cloud',
  }));
  vi.doMock('#/platform/http', () => ({
    sendHttp: (request: HttpRequest) =>
      new Promise((resolve, reject) => {
        const unlessClosed =
          <T>(settle: (outcome: T) => void) =>
          (outcome: T) =>
            running.isOpen && settle(outcome);
        runOutside(() => cloud.answer(name, request)).then(unlessClosed(resolve), unlessClosed(reject));
      }),
  }));
  vi.doMock('#/communication/connections/findLink', () => ({
    isConnected: () => true,
    findLink: () => undefined,
  }));
  vi.doMock('#/control/routines/timerCommands', async (original) => ({
    ...(await original<typeof import('#/control/routines/timerCommands')>()),
    timerCommands: createTimerCommands(countdowns),
  }));
  const app = await run(loadApp);
  run(() => openStore(app, stored));
  run(() => app.handleCloudEvents(channel, () => {}));
  const logIn = () =>
    run(() => {
      app.dispatch(app.accountActions.setAccountToken(TOKEN));
      app.dispatch(app.accountActions.updateProfile({ smoId: CUSTOMER }));
      app.dispatch(app.loggedInSignal());
    });
  if (!stored) logIn();

  // Simulates an open timers page, which records the ends of timers.
  const endDueTimers = () => {
    for (const { id, runningUntil } of app.getTimers(app.getState()))
      if (runningUntil && runningUntil <= app.cloudTime()) void app.endTimer(id, runningUntil);
  };
  const timer = run(() => setInterval(endDueTimers, 1000));

  const { getState, dispatch } = app;
  return {
    ...app,
    name,
    store: { getState, dispatch },
    /** Does nothing, because the home has no real devices. */
    routineCommands: withoutDevices,
    channel,
    /** Runs a task as the phone's own code. */
    run,
    logIn,
    get isOpen() {
      return running.isOpen;
    },
    openChannel(): void {
      channel.connected = true;
      channel.isDead = false;
      run(() => channel.receive(SocketEvents.CONNECT));
    },
    closeTimersPage: () => clearInterval(timer),
    /** Closes the app, and returns what it has stored. */
    close(): StoreState {
      running.isOpen = false;
      clearInterval(timer);
      cloud.receivers.delete(name);
      return JSON.parse(JSON.stringify(getState()));
    },
  };
}

export type VirtualPhone = Awaited<ReturnType<typeof startVirtualPhone>>;

function openStore(app: App, stored?: StoreState): void {
  const { reducers, unstoredSlices, restoreSlice, createTestStore, noteOwnChanges } = app;
  const slices = Object.entries<Reducer>(reducers).map(([name, reducer]) => {
    const initial = reducer(undefined, { type: '' });
    const isStored = stored && !unstoredSlices.includes(name);
    const restored = isStored ? restoreSlice(name, stored[name as keyof StoreState], initial) : initial;
    return { name, reducer: (state = restored, action: UnknownAction) => reducer(state, action) };
  });
  const store = createTestStore([...slices, { name: 'own', reducer: () => 0, middleware: noteOwnChanges }]);
  store.runSaga(app.syncDataSaga);
  store.runSaga(app.syncEffectsSaga);
}

/** A simulated live channel. A dead one still looks open, but neither sends nor receives anything. */
class VirtualChannel implements CloudChannel {
  connected = true;
  isDead = false;
  readonly #handlers = new Map<string, (payload: unknown) => void>();
  readonly #send: (event: string, payload: unknown) => void;

  constructor(send: (event: string, payload: unknown) => void) {
    this.#send = send;
  }
  on(event: string, handler: (payload: unknown) => void): void {
    this.#handlers.set(event, handler);
  }
  off(event: string): void {
    this.#handlers.delete(event);
  }
  emit(event: string, payload: unknown): void {
    if (this.connected && !this.isDead) this.#send(event, payload);
  }
  receive(event: string, payload?: unknown): void {
    if (this.connected && !this.isDead) this.#handlers.get(event)?.(payload);
  }
}

const ANSWER_MS = 50;

/** Creates a replacement for the module that sends timers to lamps. It simulates the lamps. */
const createTimerCommands = (countdowns: Map<number, number>) => ({
  async addTimerToDevice({ id, duration, tasks }: Timer): Promise<string[]> {
    countdowns.set(id, runAs(undefined, Date.now) + duration);
    await sleep(ANSWER_MS);
    return tasks.flatMap(({ devices }) => devices);
  },
  async deleteTimerFromDevice({ id }: Timer): Promise<void> {
    countdowns.delete(id);
    await sleep(ANSWER_MS);
  },
  updateDeviceSlot() {},
});
