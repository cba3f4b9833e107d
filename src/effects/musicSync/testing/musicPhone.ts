import type { NetworkState } from '#/platform/network';

/*
 * A phone with a microphone and Wi-Fi. Tests replace the modules of `#/platform` with the objects at the end of this
 * file, for example:
 *
 *   vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);
 */

interface Datagram {
  bytes: number[];
  to: string;
}

export const homeWifi: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '192.168.1.23',
  subnet: '255.255.255.0',
};

type NetworkListener = (state: NetworkState) => void;
const networkListeners: NetworkListener[] = [];
let onAppStateChange = (_state: 'active') => {};
let onSoundBlock = (_block: Uint8Array) => {};
let onMicrophoneEnd = () => {};
let sent: Datagram[] = [];

export const musicPhone = {
  isRecording: false,
  isMicrophoneTaken: false,
  deliverSound: (block: Uint8Array) => onSoundBlock(block),
  loseMicrophone() {
    musicPhone.isRecording = false;
    onMicrophoneEnd();
  },
  /** Shows the app again after the user has used another one. */
  returnToApp: () => onAppStateChange('active'),
  changeNetwork(state: NetworkState) {
    for (const listener of networkListeners) listener(state);
  },
  /** Returns the datagrams sent since the last call. */
  takeSent(): Datagram[] {
    const datagrams = sent;
    sent = [];
    return datagrams;
  },
};

const doNothing = () => {};

export const appState = {
  getAppState: () => 'active',
  onAppStateChange(listener: typeof onAppStateChange) {
    onAppStateChange = listener;
    return doNothing;
  },
};

export const microphone = {
  canUseMicrophone: async () => true,
  onSoundBlock(listener: typeof onSoundBlock) {
    onSoundBlock = listener;
  },
  onMicrophoneEnd(listener: typeof onMicrophoneEnd) {
    onMicrophoneEnd = listener;
  },
  async startMicrophone() {
    if (musicPhone.isMicrophoneTaken) throw new Error('Another app has the microphone');
    musicPhone.isRecording = true;
  },
  async stopMicrophone() {
    musicPhone.isRecording = false;
  },
};

export const network = {
  getNetworkState: async () => homeWifi,
  getWifiName: async () => null,
  onNetworkChange(listener: NetworkListener) {
    networkListeners.push(listener);
    return doNothing;
  },
};

export const udp = {
  openUdp: async () => ({
    onClose: () => doNothing,
    async send(bytes: Uint8Array, { address, port }: { address: string; port: number }) {
      sent.push({ bytes: [...bytes], to: `${address}:${port}` });
    },
    async close() {},
  }),
};
