import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { vi } from 'vitest';
import type { CloudChannel } from '#/communication/cloud/handleCloudEvents';
import { SocketEvents } from '#/communication/socketEvents';
import type { StoreState } from '#/core/store/storeAccess';
import type { HttpRequest } from '#/platform/http';
import type { ActingPhone } from '../homeDeeds';
import { openEditors } from '../openEditors';
import { CUSTOMER, TOKEN, type VirtualCloud } from './VirtualCloud';
import { type Clock, type RunningApp, runFor } from './virtualTime';

/** The app's own modules, which hold its state: each phone has others. */
const loadApp = async () => ({
  ...(await import('#/core/store/testing/createTestStore')),
  ...(await import('#/core/store/storeAccess')),
  ...(await import('#/core/account/accountSlice')),
  ...(await import('#/app/slices')),
  ...(await import('#/app/restoreState')),
  ...(await import('#/communication/cloud/handleCloudEvents')),
  ...(await import('#/communication/cloud/sync/noteOwnChanges')),
  ...(await import('#/communication/cloud/sync/syncDataSaga')),
  ...(await import('#/communication/cloud/sync/freeNumbers')),
  ...(await import('#/control/removeDevice')),
  ...(await import('#/devices/devicesSlice')),
  ...(await import('#/devices/deviceGroupsSlice')),
  ...(await import('#/devices/roomsSlice')),
  ...(await import('#/devices/schedules/routinesSlice')),
  ...(await import('#/devices/schedules/timersSlice')),
  ...(await openEditors()),
});
type App = Awaited<ReturnType<typeof loadApp>>;

const withoutDevices: ActingPhone['routineState'] = {
  addRoutineToAllDevices() {},
  updateRoutineOnAllDevices() {},
  deleteRoutineFromAllDevices() {},
};

/** The live channel. One that is dead looks open: nobody hears what it says, and it hears nothing. */
class VirtualChannel implements CloudChannel {
  connected = true;
  isDead = false;
  readonly #handlers = new Map<string, (payload: unknown) => void>();
  readonly #say: (event: string, payload: unknown) => void;

  constructor(say: (event: string, payload: unknown) => void) {
    this.#say = say;
  }
  on(event: string, handler: (payload: unknown) => void): void {
    this.#handlers.set(event, handler);
  }
  off(event: string): void {
    this.#handlers.delete(event);
  }
  emit(event: string, payload: unknown): void {
    if (this.connected && !this.isDead) this.#say(event, payload);
  }
  hear(event: string, payload?: unknown): void {
    if (this.connected && !this.isDead) this.#handlers.get(event)?.(payload);
  }
}

/**
 * The app as far as it shares a home with others: its store, and what brings that in step with the cloud. Given
 * what an earlier one has stored, it is that phone, opened again.
 */
export async function startVirtualPhone(
  name: string,
  cloud: VirtualCloud,
  clock: Clock,
  stored?: StoreState,
) {
  const running: RunningApp = { clock, isOpen: true };
  const run = <T>(task: () => T): T => runFor(running, task);
  const ask = <T>(task: () => T): T => runFor(undefined, task);
  const channel = new VirtualChannel((event, payload) => ask(() => cloud.hear(name, event, payload)));
  cloud.hearers.set(name, { hear: (event, payload) => run(() => channel.hear(event, payload)) });

  vi.resetModules();
  vi.doMock('#/communication/cloud/socket/socket', () => ({ socket: channel }));
  vi.doMock('#/platform/appState', () => ({ getAppState: () => 'active', onAppStateChange: () => () => {} }));
  vi.doMock('#/core/environment', async (original) => ({
    ...(await original<typeof import('#/core/environment')>()),
    getApiEndpoint: async () => 'http://cloud',
  }));
  vi.doMock('#/platform/appState', () => ({ getAppState: () => 'active' }));
  vi.doMock('#/platform/http', () => ({
    async sendHttp(request: HttpRequest) {
      const answer = await ask(() => cloud.answer(name, request));
      return running.isOpen ? answer : new Promise(() => {});
    },
  }));
  const app = await run(loadApp);
  run(() => openStore(app, stored));
  run(() => app.handleCloudEvents(channel, () => {}));
  if (!stored)
    run(() => {
      app.dispatch(app.accountActions.setAccountToken(TOKEN));
      app.dispatch(app.accountActions.updateProfile({ smoId: CUSTOMER }));
      app.dispatch(app.loggedInSignal());
    });

  const { getState, dispatch } = app;
  return {
    ...app,
    name,
    store: { getState, dispatch },
    /** Nobody is at home but the phones. */
    routineState: withoutDevices,
    channel,
    /** Runs it as the phone's own code. */
    run,
    get isOpen() {
      return running.isOpen;
    },
    reconnect(): void {
      channel.connected = true;
      channel.isDead = false;
      run(() => channel.hear(SocketEvents.CONNECT));
    },
    /** Its user puts it away, and the phone ends the app. Answers what it has stored. */
    close(): StoreState {
      running.isOpen = false;
      cloud.hearers.delete(name);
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
