import { buffers, channel, type EventChannel, eventChannel } from 'redux-saga';
import { all, call, take, takeEvery } from 'redux-saga/effects';
import { getBroadcastAddress } from '#/communication/discovery/broadcastAddressOf';
import { KeptSocket, type SocketWish } from '#/communication/discovery/KeptSocket';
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

/** Brings the colours of the music to the lamps, and ends the music where it cannot go on. */
export function* audioLiveStreamSagas() {
  yield all([
    call(keepSocket),
    call(stopWithoutWifi),
    takeEvery(
      [musicSyncActions.setCloudConfig, musicSyncActions.setIsEnabled, musicSyncActions.setIsSupported],
      stopWhereNotAllowed,
    ),
    takeEvery(audioStreamSignal, sendColor),
  ]);
}

const getPort = () => getMusicSyncBroadcastPort(getState()) || MUSIC_SYNC_DEFAULT_NETWORK_PORT;

/** Lamps listen on the port that the app is bound to itself. */
function createSocketForAudio(port: number) {
  logS(TAG, 'createSocketForAudio', port);
  return openUdp(port);
}

const colors = new KeptSocket(() => createSocketForAudio(getPort()));

function* keepSocket() {
  const wishes = channel<SocketWish>(buffers.sliding(1));
  const tell = (wish: SocketWish) => {
    if (getAccountToken(getState())) wishes.put(wish);
  };
  onAppStateChange((state) => {
    if (state !== 'active') return;
    if (!getIsMusicActive(getState())) tell('open');
    else musicSyncPublisher.refreshLiveStream().catch(endFailedRefresh);
  });
  followNetworkState(({ type }) => tell(type === 'wifi' ? 'open' : 'close'));
  tell('open');
  yield takeEvery([loggedInSignal, audioStreamConfigSignal], () => tell('open'));
  yield* colors.follow(wishes);
}

/** Nobody hears the music any more, so the app must not say that it plays. */
async function endFailedRefresh(error: unknown): Promise<void> {
  logS(TAG, 'refreshLiveStream', error);
  await stop('refreshLiveStream');
}

function* stopWithoutWifi() {
  const states: EventChannel<NetworkState> = yield call(() =>
    eventChannel(followNetworkState, buffers.sliding(1)),
  );
  while (true) {
    const { type }: NetworkState = yield take(states);
    if (type !== 'wifi') yield call(stop, 'manageNetworkChange');
  }
}

/** Another phone may have switched music sync off, or the user has taken the microphone away. */
async function stopWhereNotAllowed(): Promise<void> {
  const state = getState();
  if (!getIsMusicEnabled(state) || !getIsMusicSyncSupported(state)) await stop('stopWhereNotAllowed');
}

const stop = (reason: string) => stopMusicSync().catch((error) => logS(TAG, reason, 'error', error));

/** The colour that the user has chosen, as bright as the music. */
function getOwnColor(level: number): RGBColor | undefined {
  const state = getState();
  const id = getMusicSyncCustomColor(state);
  const chosen = hexToRgb(getConfig(state).customColors?.find((color) => color.id === id)?.color);
  if (!chosen) return undefined;
  const { h, s } = rgbToHsv(chosen);
  return hsvToRgb(h, s, level);
}

function sendColor({ payload }: ReturnType<typeof audioStreamSignal>): void {
  const { amplitudeValue, ...heard } = payload;
  const color = getOwnColor(amplitudeValue) ?? heard;
  if (Object.values(color).every((channel) => channel === -1)) return;
  if (!colors.current) {
    warnS('startAudioSteamSaga', 'socket not available for UDP broadcast');
    return;
  }
  const address = getBroadcastAddress(getState());
  if (!address) return;
  colors.current
    .send(encodeColorDatagram(color), { address, port: getPort() })
    .catch((error) => warnS('broadcastSaga', 'UDP send error', error));
}
