import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionActions, connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { AppState } from '#/platform/appState';
import type { NetworkState } from '#/platform/network';
import { broadcastSagas, repeatBroadcastSignal } from './broadcastSagas';

const wifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.255',
};

/** Simulates the phone. `sent` lists all messages with the second in which they were sent. */
const phone = vi.hoisted(() => ({
  sent: [] as string[],
  open: 0,
  isEmulator: false,
  receive: (_text: string) => {},
  changeNetwork: (_state: NetworkState) => {},
  changeApp: (_state: AppState) => {},
}));

vi.mock('#/platform/device', () => ({ getPhoneFacts: async () => ({ isEmulator: phone.isEmulator }) }));
vi.mock('#/platform/appState', () => ({
  onAppStateChange: (tell: typeof phone.changeApp) => {
    phone.changeApp = tell;
    return () => {};
  },
}));
vi.mock('#/platform/network', () => {
  const listeners: (typeof phone.changeNetwork)[] = [];
  phone.changeNetwork = (state) => listeners.forEach((tell) => void tell(state));
  return {
    getNetworkState: async () => wifi,
    getWifiName: async () => null,
    onNetworkChange: (tell: typeof phone.changeNetwork) => {
      listeners.push(tell);
      return () => {};
    },
  };
});
vi.mock('#/platform/udp', () => ({
  openUdp: async (port: number) => {
    phone.open++;
    return {
      port,
      onMessage: (listener: (bytes: Uint8Array, from: { address: string; port: number }) => void) => {
        phone.receive = (text) =>
          listener(new TextEncoder().encode(text), { address: '192.168.1.40', port: 5000 });
      },
      onClose: () => () => {},
      send: async (bytes: Uint8Array, to: { address: string; port: number }) => {
        phone.sent.push(`${Date.now() / 1000} ${new TextDecoder().decode(bytes)} ${to.address}:${to.port}`);
      },
      close: async () => void phone.open--,
    };
  },
}));

/** Starts the app with two devices, and lets one second pass. The clock then shows 0. */
async function start() {
  const store = createTestStore([connectionsSlice, devicesSlice, wifiSlice]);
  for (const localDeviceId of ['a', 'b'])
    store.dispatch(deviceActions.addDevice({ localDeviceId, productId: '' }));
  const task = store.runSaga(broadcastSagas);
  stop = () => task.cancel();
  await vi.advanceTimersByTimeAsync(1000);
  vi.setSystemTime(0);
  return store;
}
let stop = () => {};

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);
const subnet = 'PMR-SYN;a,b 192.168.1.255:2222';
const everybody = 'PMR-SYN;a,b 255.255.255.255:2222';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  Object.assign(phone, { isEmulator: false, open: 0 });
  phone.sent.length = 0;
});
afterEach(async () => {
  phone.changeApp('background');
  await seconds(2);
  stop();
  vi.useRealTimers();
});

it('calls the devices ten times, alternating between the two broadcast addresses', async () => {
  const store = await start();
  store.dispatch(repeatBroadcastSignal());
  await seconds(60);
  const expected = Array.from(
    { length: 10 },
    (_, at) => `${2 * at + 2} ${at % 2 === 0 ? subnet : everybody}`,
  );
  expect(phone.sent).toEqual(expected);
});

it('restarts with every signal, and repeats for ever if requested', async () => {
  const store = await start();
  store.dispatch(repeatBroadcastSignal({ repeat: 15, interval: 1000 }));
  await seconds(3.5);
  store.dispatch(repeatBroadcastSignal({ repeat: 0, interval: 5000 }));
  await seconds(60);
  expect(phone.sent).toHaveLength(3 + 12);
  expect(phone.sent.slice(3)).toEqual(Array.from({ length: 12 }, (_, at) => `${5 * at + 8.5} ${everybody}`));
});

it('skips a call while the socket is being replaced, and goes on', async () => {
  const store = await start();
  store.dispatch(repeatBroadcastSignal({ repeat: 4, interval: 1000 }));
  await seconds(1.8);
  phone.changeApp('active');
  await seconds(10);
  expect(phone.sent).toEqual([`1 ${subnet}`, `3 ${subnet}`, `4 ${everybody}`]);
  expect(phone.open).toBe(1);
});

it('keeps a socket open only in the foreground and on Wi-Fi', async () => {
  const store = await start();
  for (const [change, open] of [
    [() => phone.changeApp('background'), 0],
    [() => phone.changeApp('active'), 1],
    [() => phone.changeNetwork({ ...wifi, type: 'cellular' }), 0],
    [() => phone.changeNetwork(wifi), 1],
  ] as const) {
    change();
    await seconds(1);
    expect(phone.open).toBe(open);
  }
  expect(store.getState().wifi.netState).toEqual(wifi);
});

it('sends nothing during a setup or without devices', async () => {
  const store = await start();
  store.dispatch(repeatBroadcastSignal());
  store.dispatch(connectionActions.setOnboardingMode('running'));
  await seconds(5);
  store.dispatch(connectionActions.setOnboardingMode('idle'));
  store.dispatch(deviceActions.resetDeviceList());
  await seconds(5);
  expect(phone.sent).toEqual([]);
});

it.each([
  [false, ['PMR-SYN', 'PMR-DSYN']],
  [true, ['PMR-SYN-DEV', 'PMR-DSYN-DEV']],
])('answers the devices (emulator: %s)', async (isEmulator, tokens) => {
  phone.isEmulator = isEmulator;
  await start();
  for (const text of [...tokens, 'PMR-SYN;a', 'pmr-syn', 'PMR-ACK']) phone.receive(text);
  expect(phone.sent).toEqual(Array(2).fill('0 PMR-ACK 192.168.1.40:5000'));
});
