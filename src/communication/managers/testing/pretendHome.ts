/*
 * Runs the app's own reducers and connection managers against a simulated household, cloud and
 * phone. `createPretendHome` keeps the newest home in the module variable `home`, and
 * `phoneDoubles` look it up on each call, so a home must exist before the app uses them. The flags
 * `isAtHome` and `isInCloud` decide how lookups, HTTP requests and cloud questions turn out. Links
 * at home need the app to listen first, since `connect` hands its sockets to `accept`. What the
 * app does gathers in arrays that tests can read.
 */
import { combineReducers, configureStore, type UnknownAction } from '@reduxjs/toolkit';
import { accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { RequestFailure } from '#/core/requests/request';
import { provideStore } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import { createEmitter } from '#/platform/emitter';
import type { HttpAnswer, HttpRequest } from '#/platform/http';
import type { MdnsService } from '#/platform/mdns';
import type { TcpSocket } from '#/platform/tcp';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';
import { clientSlice } from '../../clientSlice';
import type { CloudDeviceApi } from '../../clients/cloudDeviceApi';
import { createFakeSocket, type FakeSocket } from '../../clients/testing/fakeSocket';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { repeatBroadcastSignal } from '../../discovery/broadcastSagas';
import { createConnectionManagers } from '../createConnectionManagers';

/** A device without a network: a test says how it can be reached. */
export interface PretendDevice {
  record: DeviceRecord;
  address: string;
  /** In the home's network. */
  isAtHome: boolean;
  /** In touch with the cloud. */
  isInCloud: boolean;
  /** The links that it has opened to the app, its own end of them. */
  sockets: FakeSocket[];
}

/** Everything that the app's managers meet outside the app, without time or place of its own. */
export class PretendHome {
  readonly devices = new Map<string, PretendDevice>();
  readonly actions: UnknownAction[] = [];
  readonly toasts: { type: string; text1: string; text2: string }[] = [];
  readonly requests: HttpRequest[] = [];
  /** What was asked of the cloud, as operation and cloud id. */
  readonly questions: string[] = [];
  readonly scans: string[] = [];
  readonly appStates = createEmitter<['active' | 'background']>();
  readonly announcements = createEmitter<[MdnsService]>();
  readonly cloudConnects = createEmitter<[]>();
  /**
   * Null while the app isn't listening for TCP links; `connect` then returns undefined.
   */
  accept: ((socket: TcpSocket) => void) | null = null;
  wifiName: string | null = 'Home';
  isInternetReachable = true;
  appState: 'active' | 'background' = 'active';
  /** Milliseconds until the next answer from the network. */
  delay = () => 0;
  /** A refusal of the cloud, for all devices. */
  cloudStatus: number | undefined;

  readonly store = configureStore({
    reducer: combineReducers({
      account: accountSlice.reducer,
      app: appSlice.reducer,
      client: clientSlice.reducer,
      connections: connectionsSlice.reducer,
      devices: devicesSlice.reducer,
      wifi: wifiSlice.reducer,
    }),
    // Comes after the default middleware, so thunks are already unwrapped and only what goes on to
    // the reducers is recorded. An action is noted before its reducer runs.
    middleware: (defaults) =>
      defaults().concat(() => (next: (action: unknown) => unknown) => (action: unknown) => {
        this.actions.push(action as UnknownAction);
        return next(action);
      }),
  });

  /**
   * Only these two operations exist; the casts let them pass for the whole API. A device out of
   * touch is an ordinary answer to `getDeviceState` (`connected: false`), but an error for
   * `getDevicePing`.
   */
  readonly cloudApi = {
    getDeviceState: (id) => this.#askCloud('state', id, ({ isInCloud }) => ({ connected: isInCloud })),
    getDevicePing: (id) =>
      this.#askCloud('ping', id, ({ isInCloud }) => {
        if (!isInCloud) throw this.#refuse(504);
        return { type: 'pong' };
      }),
  } as Partial<CloudDeviceApi> as CloudDeviceApi;

  readonly managers = createConnectionManagers({
    cloudApi: () => this.cloudApi,
    channel: {
      emit: () => {},
      // Keeps the function that ends the listening under its handler, because `off` is given only
      // the handler.
      on: (_event, handler) => void this.#cloudListeners.set(handler, this.cloudConnects.listen(handler)),
      off: (_event, handler) => this.#cloudListeners.get(handler)?.(),
    },
    showToast: (toast) => this.toasts.push(toast),
  });
  /**
   * Fields are set in order, so this map doesn't exist yet while `managers` is being created. The
   * channel's `on` can only be called after that.
   */
  readonly #cloudListeners = new Map<() => void, () => void>();

  constructor() {
    provideStore(this.store as never);
    // These two stores belong to the module, not to this home, so connections of an earlier home
    // would otherwise still be there.
    useConnectionStore.getState().setAllConnections({});
    useDeviceStateStore.getState().resetAllState();
    this.store.dispatch(accountSlice.actions.setAccountToken('token'));
    this.store.dispatch(wifiSlice.actions.setWifiSsid('Home'));
    this.store.dispatch(wifiSlice.actions.setNetState({ type: 'wifi' }));
  }

  /** A device of the first generation (revision 1) or a newer one, in the home and known to the app. */
  addDevice(localDeviceId: string, more: Partial<DeviceRecord> = {}): PretendDevice {
    // `more` is spread last, so it replaces any of these defaults, for example `hardwareRevision`
    // for a newer device.
    const record: DeviceRecord = {
      localDeviceId,
      cloudDeviceId: `cloud-${localDeviceId}`,
      productId: '@tovra.lighting.cw-ww.e27',
      hardwareRevision: '1',
      onboardingComplete: true,
      slotTrackStatus: 'device',
      firmwareVersion: 'V1.1.1.700',
      accessToken: `token-${localDeviceId}`,
      aesKey: '000102030405060708090a0b0c0d0e0f',
      ...more,
    };
    const address = `127.0.20.${this.devices.size + 1}`;
    // The map and the caller share this object, so a test changes the device by setting its flags.
    const device = { record, address, isAtHome: true, isInCloud: true, sockets: [] };
    this.devices.set(localDeviceId, device);
    this.store.dispatch(deviceActions.addDevice(record));
    return device;
  }

  readonly connectionOf = (localDeviceId: string) =>
    useConnectionStore.getState().getConnection(localDeviceId);

  /** "local connected", or "none". */
  roadOf(localDeviceId: string): string {
    const { type, status } = this.connectionOf(localDeviceId) ?? {};
    return type ? `${type} ${status}` : 'none';
  }

  broadcasts = () =>
    this.actions.filter(repeatBroadcastSignal.match).map(({ payload }) => payload ?? 'as usual');

  /** The device opens a link to the app and shakes hands; it answers as long as it is at home. */
  connect(device: PretendDevice, ident: Record<string, string> = {}): FakeSocket | undefined {
    if (!this.accept) return undefined;
    const { record, address, sockets } = device;
    // Its messages travel: none arrives while the app still writes.
    const send = (bytes: Uint8Array) =>
      void Promise.resolve().then(() => socket.receive(Uint8Array.from(bytes)));
    // Stays undefined until the app has accepted the socket; bytes written before then are
    // dropped.
    let link: EncryptedLink | undefined;
    const socket = createFakeSocket((bytes) => {
      if (device.isAtHome && sockets.includes(socket)) link?.receive(Buffer.from(bytes));
    }, address);
    sockets.push(socket);
    socket.onClose(() => sockets.splice(sockets.indexOf(socket), 1));
    this.accept(socket);
    // The app may turn the link down by closing it at once; then there is nobody to shake hands
    // with.
    if (socket.isClosed) return socket;
    link = new EncryptedLink({
      ident: { unit_id: record.localDeviceId, ...ident },
      aesKey: record.aesKey ?? '',
      // Gives the same eight bytes each time instead of random ones.
      drawHalf: () => Buffer.alloc(8, 7),
      send,
      // A ping gets a pong; every other message gets a status that says "on".
      onMessage: ({ type }) => link?.send({ type: type === 'ping' ? 'pong' : 'status', status: 'on' }),
    });
    return socket;
  }

  /**
   * Doesn't look at `isAtHome`, so a test can also announce a device that has left.
   */
  announce({ record, address }: PretendDevice, state = 'NA'): void {
    const { localDeviceId } = record;
    const place = { name: localDeviceId, host: localDeviceId, port: 3333, addresses: [address] };
    this.announcements.emit({ ...place, txt: { localDeviceId, state } });
  }

  /**
   * A device that isn't at home is not found, which makes its HTTP requests fail and its pings
   * return null.
   */
  readonly deviceAt = (address: string) =>
    [...this.devices.values()].find((device) => device.address === address && device.isAtHome);

  async answer(request: HttpRequest): Promise<HttpAnswer> {
    this.requests.push(request);
    const { hostname, pathname } = new URL(request.url);
    // Looked up before the delay, so a device that leaves while the answer travels still answers.
    const device = this.deviceAt(hostname);
    await this.#travel();
    if (!device) throw new Error('Network Error');
    // The header must equal the token exactly, with no scheme in front. A wrong token changes only
    // the status to 401; the body stays the same, so a ping still carries "pong".
    const isAllowed = request.headers?.Authorization === device.record.accessToken;
    const type = String(request.body).includes('"ping"') ? 'pong' : 'status';
    const answer = pathname.endsWith('system/info') ? { device_id: device.record.localDeviceId } : { type };
    const body = new TextEncoder().encode(JSON.stringify(answer));
    return { status: isAllowed ? 200 : 401, headers: {}, body };
  }

  async #travel(): Promise<void> {
    // Asked anew for each answer, so `delay` can return a different number every time. At 0 no
    // timer starts, and tests needn't advance the clock.
    const milliseconds = this.delay();
    if (milliseconds > 0) await sleep(milliseconds);
  }

  #refuse(status: number): RequestFailure {
    return new RequestFailure(`${status}`, 'http://cloud', { status, headers: {}, data: {} });
  }

  /** The cloud answers what is true when it is asked, however late that arrives. */
  async #askCloud(what: string, id: string, answer: (device: PretendDevice) => object) {
    this.questions.push(`${what} ${id}`);
    const device = [...this.devices.values()].find(({ record }) => record.cloudDeviceId === id);
    // Holds the outcome, not a function: it is worked out at once, before the delay. Refusals
    // become an `error` value, so the promise resolves instead of rejecting.
    const settle = (() => {
      try {
        // `cloudStatus` goes first: at 503 every question fails with 503, even for an unknown id.
        // Without it, an unknown id gives 404.
        if (!device || this.cloudStatus) throw this.#refuse(this.cloudStatus ?? 404);
        return { data: answer(device) };
      } catch (error) {
        return { error };
      }
    })();
    await this.#travel();
    return settle;
  }
}

/** The home of the running test. */
let home: PretendHome;

export function createPretendHome(): PretendHome {
  home = new PretendHome();
  return home;
}

/** What takes the place of the phone's abilities. */
export const phoneDoubles = {
  tcp: {
    async listenTcp(port: number, accept: (socket: TcpSocket) => void) {
      // A later call replaces the earlier listener, as a home has room for one.
      home.accept = accept;
      return {
        port,
        onClose: () => () => {},
        async close() {
          home.accept = null;
        },
      };
    },
  },
  http: { sendHttp: (request: HttpRequest) => home.answer(request) },
  network: {
    getNetworkState: async () => ({ type: 'wifi', isInternetReachable: home.isInternetReachable }),
    getWifiName: async () => home.wifiName,
    // Compares the last six characters of the id; a shorter id such as "lamp" is used whole.
    // Devices away from home give null.
    lookUpHost: async (name: string) =>
      [...home.devices.values()].find(
        ({ record, isAtHome }) => isAtHome && name === `TOVRA-${record.localDeviceId.slice(-6)}.local`,
      )?.address ?? null,
    // Answers without `delay`, unlike HTTP and the cloud.
    ping: async (address: string) => (home.deviceAt(address) ? 1 : null),
  },
  mdns: {
    startMdnsScan: async () => void home.scans.push('scan'),
    stopMdnsScan: async () => void home.scans.push('stop'),
    // Ignores the type, and passes on announcements whether or not a scan is running.
    onMdnsService: (_type: string, listener: (service: MdnsService) => void) => {
      home.announcements.listen(listener);
    },
  },
  appState: {
    getAppState: () => home.appState,
    onAppStateChange: (listener: (state: 'active' | 'background') => void) => home.appStates.listen(listener),
  },
};
