/*
 * Broadcasts calls that make the home's devices connect, answers devices that look for a phone,
 * and copies the network state to the store. Repeated and single calls go through the same socket
 * and the same function, broadcast(). They are dropped while the socket is closed or being
 * replaced. The subnet's address is derived from the network state in the store, so calls to the
 * subnet depend on keepNetworkState having run first.
 */
import { createAction } from '@reduxjs/toolkit';
import { buffers, type EventChannel, eventChannel } from 'redux-saga';
import { all, call, delay, put, take, takeLatest } from 'redux-saga/effects';
import { logS, warnS } from '#/core/logging/log';
import { addTrace } from '#/core/logging/trace';
import { followNetworkState } from '#/core/networkSlice';
import { getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getAllDevices } from '#/devices/devicesSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { onAppStateChange } from '#/platform/appState';
import { getPhoneFacts } from '#/platform/device';
import type { NetworkState } from '#/platform/network';
import { openUdp, type UdpSocket } from '#/platform/udp';
import { UDP_LISTEN_PORT } from '../ports';
import { getBroadcastAddress } from './broadcastAddressOf';
import { ReopenableSocket, type SocketRequest } from './ReopenableSocket';

const SCOPE = 'broadcastSaga';
const EMULATOR_PORT = 2244;
const EVERYBODY = '255.255.255.255';

interface Repetition {
  /** How many broadcasts to send, or 0 for no limit. */
  repeat?: number;
  /**
   * In milliseconds. It also passes before the first broadcast.
   */
  interval?: number;
}

/** Repeats a broadcast that makes the home's devices connect to the phone. A new signal replaces the previous one. */
export const repeatBroadcastSignal = createAction<Repetition | undefined>('signal/repeatBroadcast');

/**
 * The socket for broadcasts that make devices connect. It opens when the app comes to the foreground or the phone joins
 * a Wi-Fi network, and closes when the app goes to the background or the phone leaves the Wi-Fi.
 */
const broadcastSocket = new ReopenableSocket(openSocket);

export function* broadcastSagas() {
  // The first two run until they are cancelled. An uncaught error in either of them would end all
  // three.
  yield all([call(keepNetworkState), call(keepSocket), takeLatest(repeatBroadcastSignal, repeatBroadcast)]);
}

function* keepNetworkState() {
  // Only the latest state matters, so a newer one replaces one that hasn't been stored yet.
  const states: EventChannel<NetworkState> = yield call(() =>
    eventChannel(followNetworkState, buffers.sliding(1)),
  );
  while (true) yield put(wifiActions.setNetState(yield take(states)));
}

const watchSocketRequests = () =>
  eventChannel<SocketRequest>((emit) => {
    // Both sources write to one channel that holds a single request, so the latest event decides,
    // whichever source it comes from.
    const stops = [
      onAppStateChange((state) => emit(state === 'active' ? 'open' : 'close')),
      followNetworkState(({ type }) => emit(type === 'wifi' ? 'open' : 'close')),
    ];
    // Opens the socket at the start without waiting for an event. The request stays in the buffer
    // during the first pause of follow(), and a newer one replaces it.
    emit('open');
    return () => {
      for (const stop of stops) stop();
    };
  }, buffers.sliding(1));

function* keepSocket() {
  const requests: EventChannel<SocketRequest> = yield call(watchSocketRequests);
  yield* broadcastSocket.follow(requests);
}

async function openSocket(): Promise<UdpSocket> {
  const { isEmulator } = await getPhoneFacts();
  const calls = isEmulator ? ['PMR-SYN-DEV', 'PMR-DSYN-DEV'] : ['PMR-SYN', 'PMR-DSYN'];
  const opened = await openUdp(UDP_LISTEN_PORT);
  opened.onMessage((bytes, from) => {
    // The whole text has to match. Broadcasts by phones have ids after "PMR-SYN;", so phones don't
    // answer each other or themselves.
    if (!calls.includes(new TextDecoder().decode(bytes))) return;
    opened
      .send(new TextEncoder().encode('PMR-ACK'), from)
      .catch((error) => warnS(SCOPE, 'sending UDP answer', error));
  });
  return opened;
}

function* repeatBroadcast({ payload }: ReturnType<typeof repeatBroadcastSignal>) {
  const { repeat = 10, interval = 2000 } = payload ?? {};
  try {
    // A tick without a socket counts, too. Odd ticks go to the subnet and even ones to everybody,
    // but an endless series goes only to everybody.
    for (let tick = 1; repeat === 0 || tick <= repeat; tick++) {
      yield delay(interval);
      // Not awaited, so a slow send doesn't delay the next tick. broadcast() handles its own
      // errors.
      if (broadcastSocket.current)
        void broadcast(broadcastSocket.current, repeat > 0 && tick % 2 === 1 ? 'subnet' : 'everybody');
      else logS(SCOPE, 'socket not available for UDP broadcast');
    }
  } finally {
    // Also reached if a new signal cancels this series.
    logS(SCOPE, 'finished repeating');
  }
}

/** Sends one broadcast that makes a single device connect. Repeated broadcasts to all devices continue. */
export function callDevice(localDeviceId: string): void {
  if (broadcastSocket.current) void broadcast(broadcastSocket.current, 'subnet', localDeviceId);
}

async function broadcast(
  through: UdpSocket,
  to: 'subnet' | 'everybody',
  localDeviceId?: string,
): Promise<void> {
  try {
    // Read for each broadcast, so a running series notices added devices, a new network and the
    // start of a setup.
    const state = getState();
    const ids = localDeviceId ? [localDeviceId] : getAllDevices(state).map((device) => device.localDeviceId);
    // Nothing is sent while a device is being set up, not even a call to a single device.
    if (getOnboardingMode(state) === 'running' || ids.length === 0) return;
    const address = to === 'subnet' ? getBroadcastAddress(state) : EVERYBODY;
    if (!address) return;
    const { isEmulator } = await getPhoneFacts();
    // Only the destination differs for an emulator. The socket itself is bound to UDP_LISTEN_PORT
    // either way.
    const port = isEmulator ? EMULATOR_PORT : UDP_LISTEN_PORT;
    await through
      .send(new TextEncoder().encode(`PMR-SYN;${ids.join(',')}`), { address, port })
      .catch((error) => warnS(SCOPE, 'UDP send error', error));
  } catch (error) {
    // Callers discard the promise, so an error that got out of here would be an unhandled
    // rejection.
    addTrace('sendBroadcastSaga', { title: 'sendBroadcastSaga error', data: { error: String(error) } });
  }
}
