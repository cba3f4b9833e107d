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
  changeAppState: (_state: 'active') => {},
  deliverSound: (_block: Uint8Array) => {},
  loseMicrophone: () => {},
  networkListeners: [] as ((state: NetworkState) => void)[],
}));
vi.mock('#/platform/appState', () => ({
  getAppState: () => 'active',
  onAppStateChange: (listener: typeof phone.changeAppState) => {
    phone.changeAppState = listener;
    return () => {};
  },
}));
vi.mock('#/platform/microphone', () => ({
  onSoundBlock: (listener: typeof phone.deliverSound) => {
    phone.deliverSound = listener;
  },
  onMicrophoneEnd: (listener: typeof phone.loseMicrophone) => {
    phone.loseMicrophone = listener;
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
  onNetworkChange: (listener: (state: NetworkState) => void) => {
    phone.networkListeners.push(listener);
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
  for (const listener of phone.networkListeners) listener(state);
  await vi.advanceTimersByTimeAsync(2000);
}

/** Plays a block of sound, and returns the datagrams sent for it. */
async function play(block: Uint8Array) {
  phone.deliverSound(block);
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

it('broadcasts every new colour on the Wi-Fi, right after a login', async () => {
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

it('stops without Wi-Fi, and does not restart automatically', async () => {
  await changeNetwork({ ...wifi, type: 'cellular' });
  expect(phone.isRecording).toBe(false);
  expect(store.getState().musicSync.isActive).toBe(false);
  await changeNetwork(wifi);
  expect(phone.isRecording).toBe(false);
});

it('stops if another phone disables music sync or the microphone is lost', async () => {
  const cloud = { isEnabled: false, sensitivity: 'high', broadcastPort: 65_501 } as const;
  store.dispatch(musicSyncActions.setCloudConfig(cloud));
  await vi.advanceTimersByTimeAsync(0);
  expect([phone.isRecording, store.getState().musicSync.isActive]).toEqual([false, false]);

  store.dispatch(musicSyncActions.setIsActive(true));
  phone.loseMicrophone();
  expect(store.getState().musicSync.isActive).toBe(false);
});

it('restarts the recording after an hour, or stops if that fails', async () => {
  const returnAfterAnHour = async () => {
    await vi.advanceTimersByTimeAsync(61 * 60_000);
    phone.changeAppState('active');
    await vi.advanceTimersByTimeAsync(1000);
    return [phone.isRecording, store.getState().musicSync.isActive];
  };
  expect(await returnAfterAnHour()).toEqual([true, true]);
  phone.isMicrophoneTaken = true;
  expect(await returnAfterAnHour()).toEqual([false, false]);
});
