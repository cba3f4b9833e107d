import type { AppState } from '#/platform/appState';
import type { NetworkState } from '#/platform/network';

/*
 * A phone with a microphone and Wi-Fi. The app uses it if a test replaces the app's modules:
 *
 *     vi.mock('#/platform/udp', () => import('./testing/musicPhone'));
 */

export const homeWifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.0',
};

const networkListeners = new Set<(state: NetworkState) => void>();
let handleAppState = (_state: AppState) => {};
let handleSound = (_block: Uint8Array) => {};
let handleMicrophoneEnd = () => {};

export const musicPhone = {
  isRecording: false,
  /** Whether another app uses the microphone. */
  isMicrophoneTaken: false,
  /** The bytes and receivers of all messages. */
  sent: [] as { bytes: number[]; to: string }[],

  /** Records a block of sound. */
  hear: (block: Uint8Array) => handleSound(block),
  /** Another app takes the microphone. */
  takeMicrophone() {
    musicPhone.isMicrophoneTaken = true;
    if (!musicPhone.isRecording) return;
    musicPhone.isRecording = false;
    handleMicrophoneEnd();
  },
  /** Shows the app again after the user has used another one. */
  returnToApp: () => handleAppState('active'),
  changeNetwork(state: NetworkState) {
    for (const handle of networkListeners) handle(state);
  },
};

/** Returns a block of sound, as the microphone delivers it. The highest volume is 1. */
export function createTone(hertz: number, volume = 1): Uint8Array {
  const block = new DataView(new ArrayBuffer(2048));
  for (let sample = 0; sample < 1024; sample++) {
    const value = volume * Math.sin((2 * Math.PI * hertz * sample) / 12_288);
    block.setInt16(sample * 2, Math.round(value * 32_767), true);
  }
  return new Uint8Array(block.buffer);
}

// `#/platform/appState`
export const getAppState = () => 'active';
export function onAppStateChange(handle: typeof handleAppState) {
  handleAppState = handle;
  return () => {};
}

// `#/platform/microphone`
export const canUseMicrophone = async () => true;
export function onSoundBlock(handle: typeof handleSound) {
  handleSound = handle;
}
export function onMicrophoneEnd(handle: typeof handleMicrophoneEnd) {
  handleMicrophoneEnd = handle;
}
export async function startMicrophone() {
  if (musicPhone.isMicrophoneTaken) throw new Error('Another app has the microphone');
  musicPhone.isRecording = true;
}
export async function stopMicrophone() {
  musicPhone.isRecording = false;
}

// `#/platform/network`
export const getNetworkState = async () => homeWifi;
export const getWifiName = async () => null;
export function onNetworkChange(handle: (state: NetworkState) => void) {
  networkListeners.add(handle);
  return () => networkListeners.delete(handle);
}

// `#/platform/udp`
export const openUdp = async () => ({
  onClose: () => () => {},
  async send(bytes: Uint8Array, { address, port }: { address: string; port: number }) {
    musicPhone.sent.push({ bytes: [...bytes], to: `${address}:${port}` });
  },
  async close() {},
});
