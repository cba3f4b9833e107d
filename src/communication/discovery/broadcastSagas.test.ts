/*
 * Runs the broadcast sagas in a test store, against a simulated phone that records sent messages
 * and counts open sockets. Each test starts the app, then drives it with store actions, app
 * visibility, network changes or received messages, and moves the fake clock to let the sagas act.
 * The sagas' socket lives in a module and outlasts a test, so each test has to end with the socket
 * closed.
 */
import type { Task } from 'redux-saga';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionActions, connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/records';
import { wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import type { PhoneFacts } from '../../../phone/calls';
import { attachPretendPhone } from '../managers/testing/pretendPhone';
import { broadcastSagas, repeatBroadcastSignal } from './broadcastSagas';

/*
 * The app can't connect to lamps of the first generation. So it broadcasts calls, which make them connect to the phone:
 * "PMR-SYN;" and the devices' ids. The calls go in turn to the phone's subnet and to everybody.
 */

const SUBNET = '192.168.1.255:2222';
const EVERYBODY = '255.255.255.255:2222';
const wifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.0',
};

const createStore = () => createTestStore([connectionsSlice, devicesSlice, wifiSlice]);
let store: ReturnType<typeof createStore>;
let task: Task | undefined;
let phone: ReturnType<typeof simulatePhone>;

beforeEach(() => {
  vi.useFakeTimers();
  // Cleared so that a test that fails before startApp doesn't cancel the task of the test before.
  task = undefined;
  phone = simulatePhone();
  store = createStore();
  store.dispatch(deviceActions.addDevice(createWhiteLamp('lamp')));
  store.dispatch(deviceActions.addDevice(createVacuum('vacuum')));
});
// The order matters. The running saga is what closes the socket when the app is hidden, so the
// task is cancelled only afterwards. The wait in close() also needs the fake timers, so the real
// ones come back last.
afterEach(async () => {
  await phone.close();
  task?.cancel(); // missing if the app could not start
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Starts the app, and waits until its socket is open. The seconds of all messages count from then on. */
async function startApp(): Promise<void> {
  task = store.runSaga(broadcastSagas);
  // The saga pauses for 500 ms before it handles its first request, so the socket is open well
  // within this second.
  await vi.advanceTimersByTimeAsync(1000);
  // Only the clock is set back. Timers that are already pending keep their remaining time.
  vi.setSystemTime(0);
}

describe('calls to the home’s devices', () => {
  const secondsOfCalls = ({ to }: { to: string }) =>
    phone.sent.filter((call) => call.to === to).map(({ second }) => second);

  beforeEach(startApp);

  it('are sent ten times, every two seconds, to the subnet and to everybody in turn', async () => {
    store.dispatch(repeatBroadcastSignal());
    await vi.advanceTimersByTimeAsync(60_000);

    // Calls 1, 3, 5, 7 and 9 go to the subnet. With one call every 2 seconds, these are seconds 2,
    // 6, 10, 14 and 18.
    expect(secondsOfCalls({ to: SUBNET })).toEqual([2, 6, 10, 14, 18]);
    expect(secondsOfCalls({ to: EVERYBODY })).toEqual([4, 8, 12, 16, 20]);
    expect(phone.sent).toHaveLength(10);
  });

  it('contain the ids of all devices', async () => {
    store.dispatch(repeatBroadcastSignal({ repeat: 1, interval: 2000 }));
    await vi.advanceTimersByTimeAsync(2000);

    expect(phone.sent).toEqual([{ second: 2, text: 'PMR-SYN;lamp,vacuum', to: SUBNET }]);
  });

  it('are repeated for ever, and only to everybody, if their number is 0', async () => {
    store.dispatch(repeatBroadcastSignal({ repeat: 0, interval: 20_000 }));
    // 240 seconds with a call every 20 seconds give 12 calls, which is more than the default limit
    // of 10.
    await vi.advanceTimersByTimeAsync(240_000);

    expect(secondsOfCalls({ to: EVERYBODY })).toEqual([
      20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240,
    ]);
    expect(phone.sent).toHaveLength(12);
  });

  it('are replaced by a new series with every signal', async () => {
    store.dispatch(repeatBroadcastSignal({ repeat: 15, interval: 1000 }));
    await vi.advanceTimersByTimeAsync(3000);
    expect(phone.sent).toHaveLength(3);

    store.dispatch(repeatBroadcastSignal({ repeat: 2, interval: 10_000 }));
    await vi.advanceTimersByTimeAsync(60_000);
    // The second signal comes at second 3, and its series waits a whole interval before each call:
    // 3 + 10 = 13 and 13 + 10 = 23. The remaining 12 calls of the first series are dropped.
    expect(phone.sent.map(({ second }) => second)).toEqual([1, 2, 3, 13, 23]);
  });

  it('are skipped while the socket is being replaced', async () => {
    store.dispatch(repeatBroadcastSignal({ repeat: 4, interval: 1_000 }));
    await vi.advanceTimersByTimeAsync(1_800);
    phone.showApp(true); // replaces the socket, which takes half a second, so the second call is skipped
    await vi.advanceTimersByTimeAsync(60_000);

    // The socket is missing from about 1.8 to 2.3 seconds. The call at second 2 is lost but still
    // counts, so the series ends after call 4, and call 3 goes to the subnet as an odd one. The
    // text isn't compared here, but the number of messages is.
    expect(phone.sent).toMatchObject([
      { second: 1, to: SUBNET },
      { second: 3, to: SUBNET },
      { second: 4, to: EVERYBODY },
    ]);
    expect(phone.openSockets).toBe(1);
  });

  it.each([
    ['while a device is being set up', connectionActions.setOnboardingMode('running')],
    ['if there are no devices', deviceActions.resetDeviceList()],
  ])('are not sent %s', async (_, action) => {
    store.dispatch(repeatBroadcastSignal());
    // It's enough to change the state after the signal, because each call reads the store when it
    // is sent, here not before second 2.
    store.dispatch(action);
    await vi.advanceTimersByTimeAsync(5000);

    expect(phone.sent).toEqual([]);
  });
});

describe('the socket for calls', () => {
  beforeEach(startApp);

  // The table is built before beforeEach has created a phone, so it holds functions that look up
  // `phone` only when the test runs them.
  it.each([
    ['the app is visible', { leave: () => phone.showApp(false), comeBack: () => phone.showApp(true) }],
    [
      'the phone is on Wi-Fi',
      {
        leave: () => phone.changeNetwork({ ...wifi, type: 'cellular' }),
        comeBack: () => phone.changeNetwork(wifi),
      },
    ],
  ])('is open only while %s', async (_, { leave, comeBack }) => {
    leave();
    // Long enough for closing the socket and for the pause of 500 ms that follows. Only then does
    // the saga take the next request.
    await vi.advanceTimersByTimeAsync(1000);
    expect(phone.openSockets).toBe(0);

    comeBack();
    await vi.advanceTimersByTimeAsync(1000);
    expect(phone.openSockets).toBe(1);
  });
});

it('the store always contains the current state of the network', async () => {
  await startApp();
  expect(store.getState().wifi.netState).toEqual(wifi);

  phone.changeNetwork({ ...wifi, type: 'cellular' });
  // Moves no time, but lets pending promises run, so that the saga can pass the change to the
  // store.
  await vi.advanceTimersByTimeAsync(0);

  expect(store.getState().wifi.netState).toEqual({ ...wifi, type: 'cellular' });
});

describe('a device that looks for a phone', () => {
  it.each([
    ['PMR-SYN', { isEmulator: false }],
    ['PMR-DSYN', { isEmulator: false }],
    ['PMR-SYN-DEV', { isEmulator: true }],
    ['PMR-DSYN-DEV', { isEmulator: true }],
  ])('gets an answer to %s', async (text, { isEmulator }) => {
    // Has to be set before the start, because the texts that get an answer are chosen when the
    // socket is opened.
    phone.isEmulator = isEmulator;
    await startApp();
    await phone.receive(text);

    // The answer goes to the address and port that the message came from, not to the port for
    // broadcasts. The second is 0 because receive() doesn't move the clock.
    expect(phone.sent).toEqual([{ second: 0, text: 'PMR-ACK', to: '192.168.1.40:5000' }]);
  });

  it.each([
    ['PMR-SYN-DEV', 'only emulators answer that'],
    ['PMR-SYN;lamp', 'that is a call by another phone'],
    ['PMR-ACK', 'that is an answer by another phone'],
    ['pmr-syn', 'devices use upper case'],
  ])('gets no answer to %s, because %s', async (text) => {
    // The phone is not an emulator here, which is the default of simulatePhone(). A text is
    // answered only if it matches as a whole, so "PMR-SYN;lamp" doesn't count as "PMR-SYN".
    await startApp();
    await phone.receive(text);

    expect(phone.sent).toEqual([]);
  });
});

/** Simulates a phone, and records the messages that it sends. */
function simulatePhone() {
  const socketIds = new Set<number>();
  const sent: { second: number; text: string; to: string }[] = [];
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
  const phone = {
    sent,
    isEmulator: false,
    // A getter, because a plain property would keep the size that the set had when the object was
    // created.
    get openSockets() {
      return socketIds.size;
    },
    /** Brings the app to the foreground or the background. */
    showApp(isVisible: boolean): void {
      // The state changes before the event, so that a listener that reads it sees the new value.
      page.visibilityState = isVisible ? 'visible' : 'hidden';
      page.dispatchEvent(new Event('visibilitychange'));
    },
    /** Hides the app, and waits until it has closed its socket. */
    async close(): Promise<void> {
      phone.showApp(false);
      await vi.advanceTimersByTimeAsync(2000);
    },
    // `events` is declared further down. That works because this function is called only after
    // simulatePhone() has returned.
    changeNetwork: (state: NetworkState) => void events.networkChanged(state),
    /** Receives a broadcast from a device. */
    async receive(text: string): Promise<void> {
      const device = { address: '192.168.1.40', port: 5000 };
      // Every open socket gets the message, so a socket left open by mistake would show up as a
      // second answer.
      for (const id of socketIds) events.udpMessage(id, new TextEncoder().encode(text), device);
      await vi.advanceTimersByTimeAsync(0);
    },
  };
  const events = attachPretendPhone({
    // Reads the flag at each request, so a test can still change it after the phone has been
    // created.
    facts: async () => ({ isEmulator: phone.isEmulator }) as PhoneFacts,
    networkState: async () => wifi,
    wifiName: async () => null,
    async udpOpen(id, port) {
      socketIds.add(id);
      return { address: '', port };
    },
    async udpClose(id) {
      socketIds.delete(id);
    },
    async udpSend(_id, bytes, { address, port }) {
      const text = new TextDecoder().decode(bytes);
      // Date.now() is the fake clock that startApp() sets to 0, so the seconds are exact and can
      // be compared with whole numbers.
      sent.push({ second: Date.now() / 1000, text, to: `${address}:${port}` });
    },
  });
  return phone;
}
