import { onTestFinished, vi } from 'vitest';
import { waitFor } from 'xstate';
import { clientSlice } from '#/communication/clientSlice';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { envelope } from '#/communication/framing/packet';
import { attachPretendPhone } from '#/communication/managers/testing/pretendPhone';
import { accountSlice } from '#/core/account/accountSlice';
import { appActions, appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { PhoneCalls } from '../../../phone/calls';
import type { OnboardingServices } from '../onboardingContext';
import type { OnboardingEvents } from '../onboardingEvents';
import type { OnboardingSteps } from '../onboardingSteps';
import { type OnboardingRun, startOnboarding } from '../startOnboarding';
import { NEW_LAMP } from './newLamp';

/** A function of the phone or of the app that the setup has called, with its arguments. */
interface Call {
  call: keyof PhoneCalls | keyof OnboardingServices;
  [argument: string]: unknown;
}

export const failWith = (message: string) => async (): Promise<never> => {
  throw new Error(message);
};

/**
 * Prepares a setup without screens: a phone in the network "Home", and one new lamp that has opened its Wi-Fi. Bluetooth
 * is off. Time only passes when the test advances it.
 */
export function openPretendSetup() {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers();
  const dispatched: string[] = [];
  const store = createTestStore(
    [accountSlice, appSlice, clientSlice, connectionsSlice, devicesSlice, wifiSlice],
    ({ type }) => dispatched.push(type),
  );
  store.dispatch(appActions.setSkipOnboardingNotice(true));

  const calls: Call[] = [];
  const record = (call: Call) => void calls.push(call);
  let connectedTo = '';
  const phone = {
    storageGet: async () => new TextEncoder().encode('granted'),
    wifiName: async () => 'Home',
    wifiScan: async () => [{ SSID: 'TOVRA-123456', level: -60 }],
    wifiJoin: async (ssid, password) => {
      record({ call: 'wifiJoin', ssid, password });
      connectedTo = ssid;
    },
    wifiBind: async (isBound) => record({ call: 'wifiBind', isBound }),
    bluetoothPrepare: async () => {},
    bluetoothScan: failWith('Bluetooth is off'),
    bluetoothConnect: async (serviceUuid) => {
      record({ call: 'bluetoothConnect', serviceUuid });
      connectedTo = serviceUuid;
    },
    bluetoothSetProof: async () => {},
    bluetoothProof: async () => '',
    bluetoothSend: async (endpoint, text) => {
      record({ call: 'bluetoothSend', endpoint, text });
      return JSON.stringify({ ident: setup.identify(connectedTo) });
    },
    bluetoothNetworks: async () => [],
    bluetoothProvision: async (ssid, password) => record({ call: 'bluetoothProvision', ssid, password }),
    bluetoothDisconnect: async () => record({ call: 'bluetoothDisconnect' }),
    tcpConnect: async (_id, { host, port }) => {
      record({ call: 'tcpConnect', host, port });
      return { local: { address: '', port: 0 }, remote: { address: '', port: 0 } };
    },
    tcpWrite: async (id, packet) => {
      const text = new TextDecoder().decode(packet.subarray(4));
      record({ call: 'tcpWrite', text });
      if (text !== '{"type":"scan_wifi"}') return;
      const answer = { type: 'scan_wifi_results', ident: setup.identify(connectedTo) };
      phoneEvents.tcpData(id, envelope(JSON.stringify(answer)));
    },
    tcpDestroy: async () => record({ call: 'tcpDestroy' }),
  } as Partial<PhoneCalls> as PhoneCalls;
  const phoneEvents = attachPretendPhone(phone);

  let run: OnboardingRun | undefined;
  const setup = {
    store,
    /** The types of all dispatched actions. */
    dispatched,
    /** What the setup has made the phone do and send, in order. */
    calls,
    /**
     * Returns what a device reports about itself. Replace this for other devices. `name` is the Bluetooth id or the Wi-Fi
     * name of the device. A device that reports nothing can't be set up.
     */
    identify: (_name: string): Partial<typeof NEW_LAMP> => NEW_LAMP,
    /** The phone's functions. Replace those that are to fail or to return something else. */
    phone,
    phoneEvents,

    /** Lets the phone find the new lamp over Bluetooth, where its id is "lamp". */
    turnBluetoothOn() {
      setup.phone.bluetoothScan = async () => [{ name: 'TOVRA-123456', serviceUuid: 'lamp' }];
    },

    /** Starts the setup, which then waits for the user wherever the app does. */
    start() {
      run = startOnboarding({
        addNewRestClient: async () => {},
        runRestConnectionDiscoveryInterval: () => record({ call: 'runRestConnectionDiscoveryInterval' }),
        enableCloudConnectionOnDevice: () => {},
        showToast: () => {},
      });
    },
    /** Sends what the user does, as the screen does. */
    send: (event: OnboardingEvents) => run!.actor.send(event),
    getStep: () => run!.actor.getSnapshot().value,
    /** Returns everything that the setup has found out so far. */
    getContext: () => run!.actor.getSnapshot().context,
    /** The user leaves the setup. */
    leave: () => run!.end(),

    /** Lets time pass until the setup is at this step. Fails if the setup ends with an error, or stops at another step. */
    async untilStep(step: OnboardingSteps) {
      const inAnHour = Date.now() + 3_600_000; // longer than any setup takes
      while (setup.getStep() !== step) {
        const { error } = setup.getContext();
        if (setup.getStep() === 'ERROR' || Date.now() > inAnHour)
          throw new Error(`${setup.getStep()} instead of ${step}. ${error?.message ?? ''}`);
        // Keys are calculated in real time, in which the test's clock stands still.
        if (setup.getStep() === 'CREATE_KEYS')
          await waitFor(run!.actor, ({ value }) => value !== 'CREATE_KEYS');
        else await vi.advanceTimersByTimeAsync(500);
      }
    },
    /** Accepts the device as soon as the phone has found it, and enters the home network. */
    async enterNetwork({ ssid, password } = { ssid: 'Home', password: 'warm-welcome' }) {
      await setup.untilStep('DISPLAY_DEVICE_INFO');
      setup.send({ type: 'NEXT' });
      await setup.untilStep('WIFI_PROMPT');
      setup.send({ type: 'ENTER_SSID', data: ssid });
      setup.send({ type: 'ENTER_PASSWORD', data: password });
      setup.send({ type: 'SUBMIT' });
    },
    /** The new device connects to the app in the home network, or only to the cloud. */
    connectDevice(type: ConnectionType = ConnectionType.local) {
      const { unit_id: localDeviceId } = NEW_LAMP;
      const connection = { localDeviceId, type, status: ConnectionStatus.connected };
      setup.send({ type: 'UPDATE_CONNECTIONS', data: { [localDeviceId]: connection } });
    },
  };

  onTestFinished(() => {
    run?.end();
    vi.restoreAllMocks();
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });
  return setup;
}
