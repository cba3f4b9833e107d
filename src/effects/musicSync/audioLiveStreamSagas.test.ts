import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { appSlice } from '#/core/appSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { audioStreamSignal, musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { audioLiveStreamSagas } from './audioLiveStreamSagas';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { markMusicSyncStopped } from './stopMusicSync';
import { tone } from './testing/tone';

const wifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.0',
};

const phone = vi.hoisted(() => ({
  sent: [] as string[],
  isRecording: false,
  isMicrophoneTaken: false,
  comeBack: (_state: 'active') => {},
  hear: (_block: Uint8Array) => {},
  takeMicrophone: () => {},
  networkListeners: [] as ((state: NetworkState) => void)[],
}));
vi.mock('#/platform/appState', () => ({
  getAppState: () => 'active',
  onAppStateChange: (listener: typeof phone.comeBack) => {
    phone.comeBack = listener;
    return () => {};
  },
}));
vi.mock('#/platform/microphone', () => ({
  onSoundBlock: (listener: typeof phone.hear) => {
    phone.hear = listener;
  },
  onMicrophoneEnd: (listener: typeof phone.takeMicrophone) => {
    phone.takeMicrophone = listener;
  },
  startMicrophone: async () => {
    if (phone.isMicrophoneTaken) throw new Error('Another app has the microphone');
    phone.isRecording = true;
  },
  stopMicrophone: async () => {
    phone.isRecording = false;
  },
}));
vi.mock('#/platform/network', () => ({
  getNetworkState: async () => wifi,
  getWifiName: async () => null,
  onNetworkChange: (tell: (state: NetworkState) => void) => {
    phone.networkListeners.push(tell);
    return () => {};
  },
}));
vi.mock('#/platform/udp', () => ({
  openUdp: async () => ({
    onClose: () => () => {},
    send: async (bytes: Uint8Array, { address, port }: { address: string; port: number }) =>
      void phone.sent.push(`${[...bytes]} ${address}:${port}`),
    close: async () => {},
  }),
}));

let store: ReturnType<typeof open>;
let stop = () => {};

function open() {
  const opened = createTestStore([accountSlice, appSlice, musicSyncSlice, wifiSlice]);
  opened.dispatch(wifiActions.setNetState(wifi));
  const task = opened.runSaga(audioLiveStreamSagas);
  stop = () => task.cancel();
  return opened;
}

async function changeNetwork(state: NetworkState) {
  store.dispatch(wifiActions.setNetState(state));
  for (const tell of phone.networkListeners) tell(state);
  await vi.advanceTimersByTimeAsync(2000);
}

/** Plays a block and answers the datagrams that it brings. */
async function play(block: Uint8Array) {
  phone.hear(block);
  await vi.advanceTimersByTimeAsync(83);
  return phone.sent.splice(0);
}

beforeEach(async () => {
  vi.useFakeTimers();
  phone.isMicrophoneTaken = false;
  store = open();
  await vi.advanceTimersByTimeAsync(1000);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(loggedInSignal());
  await vi.advanceTimersByTimeAsync(1000);
  musicSyncPublisher.init();
  store.dispatch(musicSyncActions.setIsSupported(true));
  await musicSyncPublisher.startLiveStream(
    (color) => dispatch(audioStreamSignal(color)),
    'high',
    markMusicSyncStopped,
  );
  store.dispatch(musicSyncActions.setIsActive(true));
});
afterEach(async () => {
  await musicSyncPublisher.stopLiveStream();
  stop();
  vi.useRealTimers();
});

it('sends every new colour to the whole Wi-Fi, and after a login at once', async () => {
  expect(await play(tone(3000))).toEqual(['2,5,0,77,71 192.168.1.255:65501']);
  expect(await play(tone(3000))).toEqual([]);
  expect(await play(tone(0))).toEqual(['2,5,192,0,32 192.168.1.255:65501']);
  expect(await play(tone(0))).toEqual([]);
});

it("gives the user's own colour the brightness of the music", async () => {
  const red = customColors.find(({ color }) => color.toUpperCase() === '#FF0000')!;
  store.dispatch(musicSyncActions.setCustomColor(red.id));
  expect(await play(tone(3000))).toEqual(['2,5,77,0,0 192.168.1.255:65501']);
});

it('ends with the Wi-Fi, and does not begin again by itself', async () => {
  await changeNetwork({ ...wifi, type: 'cellular' });
  expect(phone.isRecording).toBe(false);
  expect(store.getState().musicSync.isActive).toBe(false);
  await changeNetwork(wifi);
  expect(phone.isRecording).toBe(false);
});

it('ends when another phone switches it off, or the microphone is taken away', async () => {
  const cloud = { isEnabled: false, sensitivity: 'high', broadcastPort: 65_501 } as const;
  store.dispatch(musicSyncActions.setCloudConfig(cloud));
  await vi.advanceTimersByTimeAsync(0);
  expect([phone.isRecording, store.getState().musicSync.isActive]).toEqual([false, false]);

  store.dispatch(musicSyncActions.setIsActive(true));
  phone.takeMicrophone();
  expect(store.getState().musicSync.isActive).toBe(false);
});

it('listens afresh after an hour; without a microphone it has ended', async () => {
  const comeBackLater = async () => {
    await vi.advanceTimersByTimeAsync(61 * 60_000);
    phone.comeBack('active');
    await vi.advanceTimersByTimeAsync(1000);
    return [phone.isRecording, store.getState().musicSync.isActive];
  };
  expect(await comeBackLater()).toEqual([true, true]);
  phone.isMicrophoneTaken = true;
  expect(await comeBackLater()).toEqual([false, false]);
});
