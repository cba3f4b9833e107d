import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { vi } from 'vitest';
import { SocketEvents } from '#/communication/socketEvents';
import type { StoreState } from '#/core/store/storeAccess';
import type { HttpRequest } from '#/platform/http';
import type { ActingPhone } from '../homeDeeds';
import { openEditors } from '../openEditors';
import { createTimerState } from './createTimerState';
import { VirtualChannel } from './VirtualChannel';
import { CUSTOMER, TOKEN, type VirtualCloud } from './VirtualCloud';
import { type Clock, type RunningApp, runFor } from './virtualTime';

/** The app's own modules, which hold its state: each phone has others. */
const loadApp = async () => ({
  ...(await import('#/core/store/testing/createTestStore')),
  ...(await import('#/core/store/storeAccess')),
  ...(await import('#/core/account/accountSlice')),
  ...(await import('#/core/appSlice')),
  ...(await import('#/core/homeTime')),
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

const withoutDevices: ActingPhone['routineState'] = {
  addRoutineToAllDevices() {},
  updateRoutineOnAllDevices() {},
  deleteRoutineFromAllDevices() {},
};

/** Where phones are. */
export interface Surroundings {
  cloud: VirtualCloud;
  /** By phone. */
  clocks: ReadonlyMap<string, Clock>;
  /** By the number of a timer, until when the lamps count. */
  countdowns: Map<number, number>;
}

/**
 * The app as far as it shares a home with others: its store, and what brings that in step with the cloud. Given
 * what an earlier one has stored, it is that phone, opened again.
 */
export async function startVirtualPhone(
  name: string,
  { cloud, clocks, countdowns }: Surroundings,
  stored?: StoreState,
) {
  const running: RunningApp = { clock: clocks.get(name)!, isOpen: true };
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
  vi.doMock('#/platform/http', () => ({
    sendHttp: (request: HttpRequest) =>
      new Promise((resolve, reject) => {
        const unlessClosed =
          <T>(settle: (outcome: T) => void) =>
          (outcome: T) =>
            running.isOpen && settle(outcome);
        ask(() => cloud.answer(name, request)).then(unlessClosed(resolve), unlessClosed(reject));
      }),
  }));
  vi.doMock('#/communication/connections/findLink', () => ({
    isConnected: () => true,
    findLink: () => undefined,
  }));
  vi.doMock('#/control/routines/timerState', async (original) => ({
    ...(await original<typeof import('#/control/routines/timerState')>()),
    timerState: createTimerState(countdowns),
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

  // The page of the timers is open, which notes their ends.
  const look = () => {
    for (const { id, runningUntil } of app.getTimers(app.getState()))
      if (runningUntil && runningUntil <= app.homeTime()) void app.endTimer(id, runningUntil);
  };
  const looking = run(() => setInterval(look, 1000));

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
    logIn,
    get isOpen() {
      return running.isOpen;
    },
    reconnect(): void {
      channel.connected = true;
      channel.isDead = false;
      run(() => channel.hear(SocketEvents.CONNECT));
    },
    leaveTimers: () => clearInterval(looking),
    /** Its user puts it away, and the phone ends the app. Answers what it has stored. */
    close(): StoreState {
      running.isOpen = false;
      clearInterval(looking);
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
