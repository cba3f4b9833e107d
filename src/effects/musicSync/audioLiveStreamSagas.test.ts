/*
 * Runs the sagas, the publisher and the store against a simulated phone, and checks when music
 * sync runs, pauses or stops, and what the lamps receive. Tests report events through the emitters
 * of `phone`, which the mocked platform modules pass on to the app; messages to lamps end up in
 * `phone.sent`. The clock is fake, so delays end only when a test advances it. Before each test,
 * music sync is brought up to the running state, which needs the login and the socket first.
 */
import type { Task } from 'redux-saga';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { AppState } from '#/platform/appState';
import type { NetworkState } from '#/platform/network';
import type { UdpSocket } from '#/platform/udp';
import { audioLiveStreamSagas } from './audioLiveStreamSagas';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { startMusicSync } from './startMusicSync';

// While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi.

const homeWifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.0',
};

/** A phone with a microphone and Wi-Fi. */
const phone = await vi.hoisted(async () => {
  // Imported dynamically, because `vi.hoisted` runs before the static imports of this module. The
  // mocks below need `phone` just as early.
  const { createEmitter } = await import('#/platform/emitter');
  return {
    isRecording: false,
    isMicrophoneTaken: false,
    /** The bytes and receivers of all messages to lamps. */
    sent: [] as { bytes: number[]; to: object }[],
    // What the phone reports to the app.
    appState: createEmitter<[AppState]>(),
    network: createEmitter<[NetworkState]>(),
    sound: createEmitter<[Uint8Array]>(),
    microphoneEnd: createEmitter<[]>(),
  };
});
vi.mock('#/platform/appState', () => ({
  getAppState: () => 'active',
  onAppStateChange: phone.appState.listen,
}));
vi.mock('#/platform/network', () => ({
  getNetworkState: async () => homeWifi,
  onNetworkChange: phone.network.listen,
}));
vi.mock('#/platform/microphone', () => ({
  canUseMicrophone: async () => true,
  onSoundBlock: phone.sound.listen,
  onMicrophoneEnd: phone.microphoneEnd.listen,
  async startMicrophone() {
    // In an async function this rejects the promise, so the app sees a failed start and not an
    // exception during the call.
    if (phone.isMicrophoneTaken) throw new Error('Another app has the microphone');
    phone.isRecording = true;
  },
  async stopMicrophone() {
    phone.isRecording = false;
  },
}));
vi.mock('#/platform/udp', () => ({
  openUdp: async (): Promise<Partial<UdpSocket>> => ({
    onClose: () => () => {},
    async send(bytes, to) {
      // Copies the bytes into a plain array, which `toEqual` can compare with a list of numbers.
      phone.sent.push({ bytes: [...bytes], to });
    },
    async close() {},
  }),
}));

const LONG_ENOUGH_TO_OPEN_SOCKET = 1000;
const LONG_ENOUGH_TO_STOP = 2000;

const openStore = () => createTestStore([accountSlice, appSlice, musicSyncSlice, wifiSlice]);
let store: ReturnType<typeof openStore>;
let sagas: Task;

/** `isActive` is what the app's screens show. */
const getMusicSync = () => ({
  isActive: store.getState().musicSync.isActive,
  isRecording: phone.isRecording,
});
/**
 * The store and the microphone are compared together, so a test fails if one of them stops without
 * the other.
 */
const RUNNING = { isActive: true, isRecording: true };
const PAUSED = { isActive: true, isRecording: false };
const OFF = { isActive: false, isRecording: false };

beforeEach(async () => {
  // Has to come before the sagas start, so that their timers and the publisher's use the fake
  // clock.
  vi.useFakeTimers();
  phone.isMicrophoneTaken = false;
  store = openStore();
  store.dispatch(wifiActions.setNetState(homeWifi));
  sagas = store.runSaga(audioLiveStreamSagas);

  // Before the login, the app doesn't open its socket to the lamps. So the login has to open it.
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);
  // The token must be in the store before the signal, because `keepSocket` ignores requests for a
  // socket while there is none.
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(loggedInSignal());
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);

  // The publisher is shared by all tests and subscribes to the microphone only once, so later
  // calls do nothing.
  musicSyncPublisher.init();
  store.dispatch(musicSyncActions.setIsSupported(true));
  const showOnScreen = () => {};
  expect(await startMusicSync(showOnScreen)).toBe(true);
  expect(getMusicSync()).toEqual(RUNNING);
});
afterEach(async () => {
  // Because the publisher outlives the test, its throttled calls and its recording must end here,
  // or they would reach into the next test.
  await musicSyncPublisher.stopLiveStream();
  sagas.cancel();
  vi.useRealTimers();
});

describe('music sync', () => {
  it('stops if the phone leaves the Wi-Fi', async () => {
    // Only the type differs. The phone still counts as connected, so it is the loss of Wi-Fi alone
    // that stops music sync.
    await changeNetwork({ ...homeWifi, type: 'cellular' });
    expect(getMusicSync()).toEqual(OFF);
  });

  it('stays off when the phone returns to the Wi-Fi', async () => {
    await changeNetwork({ ...homeWifi, type: 'cellular' });
    await changeNetwork(homeWifi);
    expect(getMusicSync()).toEqual(OFF);
  });

  it('stops if the user disables it on another phone', async () => {
    const settingsFromCloud = { isEnabled: false, sensitivity: 'high', broadcastPort: 65_501 } as const;
    store.dispatch(musicSyncActions.setCloudConfig(settingsFromCloud));
    // Advances no time, but lets pending promises finish, since the handler of this action is
    // asynchronous.
    await vi.advanceTimersByTimeAsync(0);
    expect(getMusicSync()).toEqual(OFF);
  });

  it('stops if another app takes the microphone', () => {
    phone.isRecording = false;
    phone.microphoneEnd.emit();
    // Nothing is awaited before this check, so the app has to show the stop as soon as the
    // microphone reports its end.
    expect(getMusicSync()).toEqual(OFF);
  });

  async function changeNetwork(state: NetworkState) {
    // The state goes to both places: selectors read it from the store, and listeners get it from
    // the emitter.
    store.dispatch(wifiActions.setNetState(state));
    phone.network.emit(state);
    await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_STOP);
  }
});

// The app replaces a recording that is longer than an hour.
describe('when the user returns to the app after more than an hour, music sync', () => {
  beforeEach(async () => {
    const HOUR = 60 * 60_000;
    // One millisecond more than an hour, because a recording of exactly an hour is still kept. The
    // time alone changes nothing; the refresh starts when the app becomes active.
    await vi.advanceTimersByTimeAsync(HOUR + 1);
    phone.appState.emit('active');
  });

  it('pauses for a second, and then starts a new recording', async () => {
    expect(getMusicSync()).toEqual(PAUSED);
    await vi.advanceTimersByTimeAsync(1000);
    expect(getMusicSync()).toEqual(RUNNING);
  });

  it('stops if another app takes the microphone during the pause', async () => {
    // The old recording has already ended, so it is the new start that fails. The failed refresh
    // then has to switch music sync off.
    phone.isMicrophoneTaken = true;
    await vi.advanceTimersByTimeAsync(1000);
    expect(getMusicSync()).toEqual(OFF);
  });
});

describe('the lamps', () => {
  const silence = new Int16Array(1024);
  // The phone records 12,288 samples in a second. So a wave of six samples has 2048 Hz, which makes lamps green.
  const greenTone = silence.map((_, sample) => (sample % 6 < 3 ? 32_767 : -32_767));

  it('get a colour whenever it changes', async () => {
    // 77 is the brightness of a first tone, 0.3 × 255, rounded up.
    expect(await play(greenTone)).toEqual([toAllLamps({ red: 0, green: 77, blue: 0 })]);
    // The same tone gives the same colour, and the publisher broadcasts only changes.
    expect(await play(greenTone)).toEqual([]);

    const colorOfSilence = { red: 192, green: 0, blue: 32 };
    expect(await play(silence)).toEqual([toAllLamps(colorOfSilence)]);
    expect(await play(silence)).toEqual([]);
  });

  it('get the colour that the user has chosen in place of the colour of the music', async () => {
    const red = customColors.find(({ color }) => color === '#FF0000')!;
    store.dispatch(musicSyncActions.setCustomColor(red.id));

    // The tone decides only the brightness here: 0.3 of full red is 77.
    expect(await play(greenTone)).toEqual([toAllLamps({ red: 77, green: 0, blue: 0 })]);
  });

  /** Plays a block of sound, and returns the messages that the phone has sent by its end. */
  async function play(block: Int16Array<ArrayBuffer>) {
    // 1024 samples at 12,288 per second last 83.3 ms.
    const LENGTH_OF_BLOCK = 83; // milliseconds
    phone.sound.emit(new Uint8Array(block.buffer));
    await vi.advanceTimersByTimeAsync(LENGTH_OF_BLOCK);
    // Empties the list, so that the next call returns only its own messages.
    return phone.sent.splice(0);
  }

  function toAllLamps({ red, green, blue }: { red: number; green: number; blue: number }) {
    // The broadcast address of `homeWifi`: its subnet mask leaves the last byte for devices, and
    // 255 there means all of them.
    const addressOfAllLamps = { address: '192.168.1.255', port: 65_501 };
    return { bytes: [2, 5, red, green, blue], to: addressOfAllLamps };
  }
});
