import { spawn, take } from 'redux-saga/effects';
import { vi } from 'vitest';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import type { CloudChannel } from '#/communication/cloud/handleCloudEvents';
import { SocketEvents } from '#/communication/socketEvents';
import { accountActions, loggedInSignal } from '#/core/account/accountSlice';
import { mapEntries } from '#/core/mapEntries';
import { sleep } from '#/core/time';
import { type DeviceRecord, deviceActions, getDeviceList } from '#/devices/devicesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import type { HttpRequest } from '#/platform/http';
import { createHomeUser, type HomeUser } from '../createHomeUser';
import { createStoringPhone, type StoringPhone, startStore } from '../startStore';
import { holdNext, type Message } from './interceptRequests';
import { type Conditions, CUSTOMER, TOKEN, type VirtualCloud } from './VirtualCloud';
import { type Clock, passTimeUntil, type RunningApp, runAs } from './virtualTime';

export type VirtualUser = Awaited<ReturnType<typeof startVirtualUser>>;

/**
 * Starts the phone of a user who shares a virtual home with others. Of the app, only the store and its sync with the cloud
 * are running.
 */
export async function startVirtualUser(name: string, cloud: VirtualCloud) {
  const clock: Clock = { ahead: 0 };
  const phone = createStoringPhone();
  const user = {
    name,
    ...(await startApp({ name, cloud, clock, phone })),

    isOpen: true,
    closeApp(): void {
      user.isOpen = false;
      user.stop();
    },
    /** Opens the app again, with the state that the phone has stored. */
    async reopenApp(): Promise<void> {
      Object.assign(user, await startApp({ name, cloud, clock, phone }), { isOpen: true });
    },
    /** Makes the phone's clock wrong by some milliseconds. */
    setClockAhead(ahead: number): void {
      clock.ahead = ahead;
    },

    /** Adds a lamp of the same product as the first one, as its setup does. */
    setUpLamp(name: string, fields: Partial<DeviceRecord> = {}): void {
      const [lamp] = getDeviceList(user.getState());
      user.dispatch(
        deviceActions.addDevice({
          ...lamp!,
          localDeviceId: name,
          name,
          ...fields,
          onboardingComplete: false,
        }),
        deviceActions.updateDevice({ localDeviceId: name, onboardingComplete: true }),
      );
    },
    /** Simulates a report from a device to the phone. The phone uploads reports with its user's next change. */
    receiveReport: (localDeviceId: string) =>
      user.dispatch(deviceActions.updateDevice({ localDeviceId, openSlotCount: Date.now() })),

    /** Changes how the cloud and the network treat the phone. */
    setConditions: (conditions: Conditions | undefined) => cloud.setConditions(name, conditions),
    /** Cuts the phone off from the cloud. */
    goOffline(): void {
      user.setConditions({ isOffline: true });
      user.closeChannel();
    },
    goOnline(): void {
      user.setConditions({ isOffline: false });
      if (user.isOpen) user.openChannel();
    },
    /** Makes the cloud refuse everything that the phone saves, and closes its live channel. The phone can still read. */
    blockSaves(): void {
      user.setConditions({ refusal: 503 });
      user.closeChannel();
    },
    /** Makes the phone's saves get lost on their way to the cloud. Its live channel still works. */
    loseSaves: () => user.setConditions({ losesSaves: true }),
    /** Ends what `blockSaves` or `loseSaves` has begun. */
    allowSaves(): void {
      user.setConditions({ refusal: undefined, losesSaves: false });
      if (user.isOpen) user.openChannel();
    },
    /** Waits for the next message of this kind between the phone and the cloud, and holds it on its way. */
    holdNext: (message: Message) => holdNext(cloud, name, message),
    /** Waits until the cloud has confirmed everything that the user has changed. */
    untilSaved: () =>
      passTimeUntil(() => !user.hasUnsavedChanges(), `the cloud has confirmed all changes of ${name}`),
  };
  user.logIn();
  return user;
}

interface AppOptions {
  name: string;
  cloud: VirtualCloud;
  clock: Clock;
  /** Stores the app's state between its runs. */
  phone: StoringPhone;
}

async function startApp({ name, cloud, clock, phone }: AppOptions) {
  const running: RunningApp = { clock, isOpen: true };
  const run = <T>(task: () => T): T => runAs(running, task);
  const channel = new VirtualChannel((event, payload) =>
    runAs(undefined, () => cloud.receive(name, event, payload)),
  );
  cloud.receivers.set(name, { receive: (event, payload) => run(() => channel.receive(event, payload)) });

  vi.doMock('#/communication/cloud/socket/socket', () => ({ socket: channel }));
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
        runAs(undefined, () => cloud.answer(name, request)).then(unlessClosed(resolve), unlessClosed(reject));
      }),
  }));
  // All devices can be reached, and accept every routine and timer.
  vi.doMock('#/communication/connections/findLink', () => ({
    isConnected: () => true,
    findLink: () => undefined,
  }));
  vi.doMock('#/control/deviceOperations', async (original) => ({
    ...(await original<typeof import('#/control/deviceOperations')>()),
    sendCommand: () => sleep(50),
  }));

  const functions = await run(async () => {
    await startStore(phone, loadSync);
    const { handleCloudEvents } = await import('#/communication/cloud/handleCloudEvents');
    handleCloudEvents(channel, () => {});
    return createHomeUser();
  });
  // When a test calls these functions, they run as this phone's code.
  const bind =
    (call: (...given: unknown[]) => unknown) =>
    (...given: unknown[]) =>
      run(() => call(...given));
  const app = mapEntries(functions as unknown as Record<string, () => unknown>, bind) as unknown as HomeUser;

  function openChannel(): void {
    channel.connected = true;
    channel.isDead = false;
    run(() => channel.receive(SocketEvents.CONNECT));
  }

  const logIn = () =>
    app.dispatch(
      accountActions.setAccountToken(TOKEN),
      accountActions.updateProfile({ smoId: CUSTOMER }),
      loggedInSignal(),
    );

  // Simulates an open page with the timers.
  const timersPage = setInterval(() => {
    for (const { name, runningUntil } of getTimers(app.getState()))
      if (runningUntil && runningUntil <= app.cloudTime()) void app.endTimer(name!);
  }, 1000);

  return {
    ...app,
    logIn,
    logOut: () => app.dispatch(...logoutActions()),

    /** Closes the live channel, on which phones are notified of changes. Requests still work. */
    closeChannel(): void {
      channel.connected = false;
    },
    /** Cuts the live channel without the phone noticing. */
    loseChannelUnnoticed(): void {
      channel.isDead = true;
    },
    openChannel,
    /** Makes the phone read the home and the effects again. It does that whenever it has a new live channel. */
    readAgain: openChannel,
    stop(): void {
      run(phone.hideApp); // The app then stores its latest changes at once.
      running.isOpen = false;
      clearInterval(timersPage);
      cloud.receivers.delete(name);
    },
  };
}

/** Loads the sync with the cloud, which is all that runs in the background here. */
async function loadSync() {
  const { stateRestored } = await import('#/app/restoreState');
  const { syncDataSaga, syncEffectsSaga } = await import('#/communication/cloud/sync/syncDataSaga');
  return function* () {
    yield take(stateRestored);
    yield spawn(syncDataSaga);
    yield spawn(syncEffectsSaga);
  };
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
