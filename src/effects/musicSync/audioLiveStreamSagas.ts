/*
 * Sends the colours of music sync to the whole Wi-Fi by UDP broadcast, and ends music sync when it
 * can't go on. Each `audioStreamSignal` brings a colour to `sendColor`, which may replace it with
 * the user's own and sends it through the shared socket `colors`. `keepSocket` requests that
 * socket according to login, app state and network. Lost Wi-Fi, withdrawn settings and a failed
 * refresh all end in `stop`.
 */
import { buffers, channel, type EventChannel, eventChannel } from 'redux-saga';
import { all, call, take, takeEvery } from 'redux-saga/effects';
import { getBroadcastAddress } from '#/communication/discovery/broadcastAddressOf';
import { ReopenableSocket, type SocketRequest } from '#/communication/discovery/ReopenableSocket';
import { getAccountToken, loggedInSignal } from '#/core/account/accountSlice';
import { getConfig } from '#/core/appSlice';
import type { RGBColor } from '#/core/colors/colors';
import { hexToRgb } from '#/core/colors/colorTexts';
import { hsvToRgb } from '#/core/colors/hsv';
import { logS, warnS } from '#/core/logging/log';
import { followNetworkState } from '#/core/networkSlice';
import { getState } from '#/core/store/storeAccess';
import {
  audioStreamConfigSignal,
  audioStreamSignal,
  getIsMusicActive,
  getIsMusicEnabled,
  getIsMusicSyncSupported,
  getMusicSyncBroadcastPort,
  getMusicSyncCustomColor,
  MUSIC_SYNC_DEFAULT_NETWORK_PORT,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { onAppStateChange } from '#/platform/appState';
import type { NetworkState } from '#/platform/network';
import { openUdp } from '#/platform/udp';
import { encodeColorDatagram } from './colorDatagram';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { rgbToHsv } from './musicColors';
import { stopMusicSync } from './stopMusicSync';

const TAG = 'audioLiveStreamSaga';

/** Converts the music to colours and sends them to the lamps. Stops music sync if it can't continue. */
export function* audioLiveStreamSagas() {
  yield all([
    call(keepSocket),
    call(stopWithoutWifi),
    takeEvery(
      [musicSyncActions.setCloudConfig, musicSyncActions.setIsEnabled, musicSyncActions.setIsSupported],
      stopIfNotAllowed,
    ),
    takeEvery(audioStreamSignal, sendColor),
  ]);
}

/**
 * With `||`, a port of 0 also falls back to the default.
 */
const getPort = () => getMusicSyncBroadcastPort(getState()) || MUSIC_SYNC_DEFAULT_NETWORK_PORT;

/** Opens the app's socket on the same port that the lamps listen on. */
function createSocketForAudio(port: number) {
  logS(TAG, 'createSocketForAudio', port);
  return openUdp(port);
}

/**
 * The port is read at each opening, so a reopened socket uses the one that is then in the store.
 */
const colors = new ReopenableSocket(() => createSocketForAudio(getPort()));

function* keepSocket() {
  // Keeps only the latest wish: if `close` and `open` arrive before the socket handles them, only
  // `open` remains.
  const socketRequests = channel<SocketRequest>(buffers.sliding(1));
  const requestSocket = (wish: SocketRequest) => {
    // Without a login the wish is dropped, not kept for later. That is why `loggedInSignal` asks
    // again below.
    if (getAccountToken(getState())) socketRequests.put(wish);
  };
  onAppStateChange((state) => {
    if (state !== 'active') return;
    // While music sync runs, returning to the app renews an old recording and doesn't request the
    // socket.
    if (!getIsMusicActive(getState())) requestSocket('open');
    else musicSyncPublisher.refreshLiveStream().catch(handleFailedRefresh);
  });
  followNetworkState(({ type }) => requestSocket(type === 'wifi' ? 'open' : 'close'));
  // For a user who is already logged in when the sagas start, as no login signal may follow.
  requestSocket('open');
  yield takeEvery([loggedInSignal, audioStreamConfigSignal], () => requestSocket('open'));
  yield* colors.follow(socketRequests);
}

/** Stops music sync if the recording couldn't be restarted, so that the app doesn't show it as running. */
async function handleFailedRefresh(error: unknown): Promise<void> {
  logS(TAG, 'refreshLiveStream', error);
  await stop('refreshLiveStream');
}

function* stopWithoutWifi() {
  // If the network changes several times while `stop` is running, only the last state is looked at
  // afterwards.
  const states: EventChannel<NetworkState> = yield call(() =>
    eventChannel(followNetworkState, buffers.sliding(1)),
  );
  while (true) {
    const { type }: NetworkState = yield take(states);
    if (type !== 'wifi') yield call(stop, 'manageNetworkChange');
  }
}

/** Stops music sync if the user has disabled it, even on another phone, or has withdrawn the microphone permission. */
async function stopIfNotAllowed(): Promise<void> {
  const state = getState();
  if (!getIsMusicEnabled(state) || !getIsMusicSyncSupported(state)) await stop('stopIfNotAllowed');
}

/**
 * Turns a rejection into a log entry. Otherwise it would end `stopWithoutWifi`, and with it all
 * the sagas that run beside it.
 */
const stop = (reason: string) => stopMusicSync().catch((error) => logS(TAG, reason, 'error', error));

/** Returns the user's chosen colour, as bright as the music is loud. Returns undefined for automatic colours. */
function getCustomColor(level: number): RGBColor | undefined {
  const state = getState();
  const id = getMusicSyncCustomColor(state);
  const chosen = hexToRgb(getConfig(state).customColors?.find((color) => color.id === id)?.color);
  if (!chosen) return undefined;
  // Drops the chosen colour's own brightness, and `level` takes its place: pure red at 0.3 becomes
  // a red of 77.
  const { h, s } = rgbToHsv(chosen);
  return hsvToRgb(h, s, level);
}

function sendColor({ payload }: ReturnType<typeof audioStreamSignal>): void {
  const { amplitudeValue, ...automaticColor } = payload;
  // The chosen colour also replaces the colour of silence. The brightness is then that of the last
  // sound, because silence doesn't change it.
  const color = getCustomColor(amplitudeValue) ?? automaticColor;
  // -1 in all channels means that there is no colour, so there is nothing to send.
  if (Object.values(color).every((channel) => channel === -1)) return;
  if (!colors.current) {
    warnS('startAudioSteamSaga', 'socket not available for UDP broadcast');
    return;
  }
  const address = getBroadcastAddress(getState());
  if (!address) return;
  // Not awaited, so a slow or failed message doesn't hold up the next colour.
  colors.current
    .send(encodeColorDatagram(color), { address, port: getPort() })
    .catch((error) => warnS('broadcastSaga', 'UDP send error', error));
}
