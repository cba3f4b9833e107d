/*
 * Sets up one device as a state machine: states invoke a step, wait for an event or move on at
 * once, and the outcome picks the next state. Without skipAP, Bluetooth is tried first, then the
 * device's own Wi-Fi if the searches find nothing or fail. Both ways meet at DISPLAY_DEVICE_INFO,
 * and SAVE_DEVICE stores the record before the credentials go out. Then the machine waits until
 * the device answers in the home network, which leads through LENGTH_DETECTION and
 * CREATE_CLOUD_DEVICE to the end. ERROR resets the retry counters, and RETRY resumes at
 * CREATE_KEYS or goes back to the permission check.
 */
import { assign, not } from 'xstate';
import { airPuvraWizard } from './airPuvraWizard';
import type { DeviceIdent } from './deviceAnswers';
import { isDeviceNetwork } from './deviceWifi';
import { assignError, input, onboarding, setMode } from './onboardingSetup';
import { connectToDevice, joinDeviceWifi, searchOverBluetooth, untilDeviceAnswers } from './repeatedSteps';

/**
 * Stands for a device that hasn't reported anything yet: it is the initial device, and the
 * fallback if getDeviceIdent ends without an output. The fields are strings and never undefined,
 * so guards such as isLedBandix can call startsWith on product_id without a check. The constant is
 * shared, so the context's device has to be replaced as a whole, as GET_DEVICE_IDENT and
 * GET_DEVICE_INFO do. Changing a field in place would also change it for later setups. ERROR and
 * RETRY don't put this value back, so a device that was reported before a failure is still in the
 * context afterwards.
 */
const NO_DEVICE: DeviceIdent = {
  unit_id: '',
  product_id: '',
  fw_version: '',
  fw_build: '',
  hw_version: '',
  manufacturer_id: '',
};

/** Adds one new device to the home, over Bluetooth LE if possible, or else over the device's own Wi-Fi. */
export const onboardingMachine = onboarding.createMachine({
  id: 'onboarding',
  // Splits the input: savedSsid and savedPassword become the starting values of ssid and password,
  // and the rest, such as skipAP and the service functions, is copied unchanged. With a savedSsid
  // of 'Home', WIFI_PROMPT starts with 'Home' and keeps it unless ENTER_SSID arrives. The fields
  // room and error stay unset until an event or a failure fills them. This runs once for each run
  // of the machine, not for each attempt: after RETRY, the entered network, the room and
  // rejectedNames are still there, while the three counters are back at 0 because ERROR runs
  // cleanUp on entry.
  context: ({ input: { savedSsid, savedPassword, ...given } }) => ({
    ...given,
    ssid: savedSsid,
    password: savedPassword,
    device: NO_DEVICE,
    networks: [],
    isProvisioned: false,
    advertisedName: '',
    rejectedNames: [],
    retriedDeviceId: '',
    devicesInUse: [],
    aesKey: '',
    accessToken: '',
    connections: {},
    bleUuid: '',
    bleSearchRetries: 0,
    apcConnectRetries: 0,
    tcpConnectRetries: 0,
  }),
  initial: 'IDLE',
  states: {
    IDLE: {
      on: {
        START: [
          { guard: 'skipOnboardingNotice', target: 'CHECK_LOCATION_PERMISSION' },
          { target: 'FACTORY_RESET' },
        ],
      },
    },
    FACTORY_RESET: { on: { NEXT: 'CHECK_LOCATION_PERMISSION' } },
    CHECK_LOCATION_PERMISSION: {
      invoke: {
        src: 'checkPermission',
        input,
        onDone: [{ guard: 'skipAP', target: 'VIRTUAL_DEVICE' }, { target: 'GET_CURRENT_SSID' }],
        onError: 'LOCATION_PERMISSION',
      },
    },
    LOCATION_PERMISSION: { on: { CHECK_AGAIN: 'CHECK_LOCATION_PERMISSION' } },
    VIRTUAL_DEVICE: {
      on: {
        ENTER_VIRTUAL_IP: { actions: assign({ virtualDeviceIP: ({ event }) => event.data }) },
        // The mode `running` protects the unfinished device's record from changes by other phones.
        SUBMIT: { target: 'CREATE_KEYS', actions: setMode('running') },
      },
    },
    GET_CURRENT_SSID: {
      invoke: {
        src: 'getCurrentWifiSsid',
        input,
        onDone: {
          target: 'BLE_SCAN',
          // The user may have joined the device's Wi-Fi manually, which isn't the home network.
          actions: assign({
            // A network that is already known wins over the one the phone is in: with ssid 'Home'
            // and the phone in 'Office', 'Home' stays, and with an empty ssid, 'Office' is taken.
            // If the phone is in a device's Wi-Fi, an empty ssid stays empty and is left for the
            // user to enter in WIFI_PROMPT. The operator is || because an empty string means that
            // no network is known, and ?? would keep it. This matters on later passes too: RETRY
            // can lead back here, and the network typed before must not give way to the phone's
            // current one.
            ssid: ({ context, event }) => context.ssid || (isDeviceNetwork(event.output) ? '' : event.output),
          }),
        },
        onError: { target: 'ERROR_WIFI_CONNECTION', actions: assignError('GET_CURRENT_SSID') },
      },
    },
    ERROR_WIFI_CONNECTION: { on: { CHECK_AGAIN: 'GET_CURRENT_SSID' } },

    BLE_SCAN: searchOverBluetooth('RETRY_BLE_SCAN'),
    RETRY_BLE_SCAN: searchOverBluetooth('BLE_SCAN'),
    CONNECT_BLE_DEVICE: {
      invoke: {
        src: 'connectBleDevice',
        input,
        onDone: 'SET_AND_GET_POP',
        onError: { target: 'FACTORY_RESET', actions: 'rejectDevice' },
      },
    },
    SET_AND_GET_POP: {
      invoke: {
        src: 'setAndGetProofOfPossession',
        input,
        onDone: 'CREATE_KEYS',
        onError: { target: 'ERROR', actions: assignError('SET_AND_GET_POP') },
      },
    },

    CONNECT_AP: joinDeviceWifi('RETRY_CONNECT_AP'),
    RETRY_CONNECT_AP: joinDeviceWifi('CONNECT_AP'),

    CREATE_KEYS: {
      invoke: {
        src: 'createKeys',
        input,
        onDone: [
          {
            guard: 'isBluetoothOnboarding',
            target: 'GET_DEVICE_IDENT',
            actions: assign(({ event }) => event.output),
          },
          { target: 'FORCE_WIFI_USAGE', actions: assign(({ event }) => event.output) },
        ],
        onError: { target: 'ERROR', actions: assignError('CREATE_KEYS') },
      },
    },

    GET_DEVICE_IDENT: {
      invoke: {
        src: 'getDeviceIdent',
        input,
        onDone: {
          target: 'VALIDATE_DEVICE_SUPPORT',
          actions: assign({ device: ({ event }) => event.output ?? NO_DEVICE }),
        },
        onError: { target: 'ERROR', actions: assignError('GET_DEVICE_INFO') },
      },
    },
    VALIDATE_DEVICE_SUPPORT: {
      always: [{ guard: 'isSupported', target: 'SCAN_NETWORKS' }, { target: 'UNSUPPORTED_DEVICE' }],
    },
    UNSUPPORTED_DEVICE: { entry: ['rejectDevice', 'disconnectNewDevice'], on: { NEXT: 'BLE_SCAN' } },
    SCAN_NETWORKS: {
      invoke: {
        src: 'scanNetworks',
        input,
        onDone: {
          target: 'DISPLAY_DEVICE_INFO',
          actions: assign({ networks: ({ event }) => event.output }),
        },
        onError: { target: 'ERROR', actions: assignError('SCAN_NETWORKS') },
      },
    },

    FORCE_WIFI_USAGE: {
      invoke: {
        src: 'startEnforceWifi',
        input,
        onDone: 'CONNECT_TCP',
        onError: { target: 'ERROR', actions: assignError('FORCE_WIFI_USAGE') },
      },
    },
    CONNECT_TCP: connectToDevice('RETRY_CONNECT_TCP'),
    RETRY_CONNECT_TCP: connectToDevice('CONNECT_TCP'),
    GET_DEVICE_INFO: {
      invoke: {
        src: 'getDeviceInfo',
        input,
        onDone: {
          target: 'DISPLAY_DEVICE_INFO',
          actions: assign(({ event: { output } }) => ({ device: output.ident, networks: output.networks })),
        },
        onError: { target: 'ERROR', actions: assignError('GET_DEVICE_INFO') },
      },
    },

    DISPLAY_DEVICE_INFO: {
      // The device is waiting for a network's credentials, even if it has received some before.
      entry: assign({ isProvisioned: false }),
      // After a failed attempt, the user doesn't have to confirm the same device again.
      always: { guard: 'isBackAtDevice', target: 'WIFI_PROMPT' },
      on: {
        NEXT: [{ guard: 'isFountain', target: 'UNSUPPORTED_DEVICE' }, { target: 'FORGET_FORMER_DEVICE' }],
      },
    },
    FORGET_FORMER_DEVICE: {
      invoke: {
        src: 'forgetFormerDevice',
        input,
        onDone: 'WIFI_PROMPT',
        onError: { target: 'ERROR', actions: [assignError('FORGET_FORMER_DEVICE'), 'disconnectNewDevice'] },
      },
    },
    WIFI_PROMPT: {
      on: {
        ENTER_SSID: { actions: assign({ ssid: ({ event }) => event.data }) },
        ENTER_PASSWORD: { actions: assign({ password: ({ event }) => event.data }) },
        SET_ROOM: { actions: assign({ room: ({ event }) => event.data }) },
        SUBMIT: 'SAVE_DEVICE',
      },
    },
    SAVE_DEVICE: {
      entry: 'saveDevice',
      always: [{ guard: 'isBluetoothOnboarding', target: 'SEND_CUSTOM_DATA' }, { target: 'SEND_DATA' }],
    },
    SEND_DATA: {
      entry: assign({ isProvisioned: true }),
      invoke: {
        src: 'sendConfigureData',
        input,
        onDone: 'DISABLE_FORCE_WIFI_USAGE',
        onError: { target: 'ERROR', actions: [assignError('SEND_DATA'), assign({ isProvisioned: false })] },
      },
    },
    SEND_CUSTOM_DATA: {
      invoke: {
        src: 'provisionCustomData',
        input,
        onDone: 'PROVISION_CREDENTIALS',
        // Without the home network's credentials, the device can't connect. Its record is removed, so that no other
        // device can connect in its name.
        onError: { target: 'ERROR', actions: [assignError('SEND_DATA'), 'forgetDevice'] },
      },
    },
    PROVISION_CREDENTIALS: {
      entry: assign({ isProvisioned: true }),
      invoke: { src: 'provisionCredentials', input, onDone: 'START_NETWORK_LISTENERS' },
    },

    DISABLE_FORCE_WIFI_USAGE: {
      invoke: {
        src: 'stopEnforceWifi',
        input,
        onDone: [{ guard: 'skipAP', target: 'START_NETWORK_LISTENERS' }, { target: 'CHECK_NETWORK_STATE' }],
        onError: { target: 'WIFI_RECONNECT_TIMEOUT', actions: assignError('DISABLE_FORCE_WIFI_USAGE') },
      },
    },
    CHECK_NETWORK_STATE: {
      invoke: {
        src: 'checkNetwork',
        input,
        onDone: [
          { guard: ({ event }) => event.output, target: 'START_NETWORK_LISTENERS' },
          { target: 'WIFI_RECONNECT_TIMEOUT' },
        ],
      },
    },
    // The app may still be bound to the device's Wi-Fi, which may no longer exist, so a retry releases the app.
    WIFI_RECONNECT_TIMEOUT: { on: { NEXT: 'DISABLE_FORCE_WIFI_USAGE' } },

    START_NETWORK_LISTENERS: {
      invoke: { src: 'startNetworkListener', input, onDone: 'WAIT_FOR_DEVICE_CONNECTION' },
    },
    // The screen reports all connections once a second (`useConnectionReports`).
    WAIT_FOR_DEVICE_CONNECTION: {
      ...untilDeviceAnswers,
      entry: ['sendBroadcast', setMode('listening')],
      invoke: {
        src: 'waitForDevice',
        input,
        onDone: {
          target: 'ERROR_DEVICE_CONNECTION',
          actions: {
            type: 'assignError',
            params: { step: 'WAIT_FOR_DEVICE_CONNECTION', failure: 'timeout' },
          },
        },
      },
    },
    // A slow device may still connect.
    ERROR_DEVICE_CONNECTION: {
      ...untilDeviceAnswers,
      entry: 'stopMdnsDiscoveryInterval',
      on: { ...untilDeviceAnswers.on, RETRY_DEVICE_CONNECTION: 'FIND_DEVICE_AGAIN' },
    },
    FIND_DEVICE_AGAIN: {
      invoke: {
        src: 'findDeviceAgain',
        input,
        onDone: [
          // The device is no longer waiting to be set up. So it has received the home network, and may just be slow.
          { guard: ({ event }) => !event.output, target: 'WAIT_FOR_DEVICE_CONNECTION', actions: 'reScan' },
          {
            // The first branch has taken the case without an output, so a device was found here:
            // an empty bleUuid means over its own Wi-Fi, another value means over Bluetooth. The
            // last branch has no guard, so it must stay last. Both branches skip BLE_SCAN, whose
            // entry would clear bleUuid and retriedDeviceId again. The merged bleUuid later makes
            // CREATE_KEYS choose between GET_DEVICE_IDENT and FORCE_WIFI_USAGE. Running cleanUp
            // gives the new attempt its full number of retries. The optional chaining and the
            // empty object only satisfy the types.
            guard: ({ event }) => event.output?.bleUuid === '',
            target: 'CONNECT_AP',
            actions: ['cleanUp', assign(({ event }) => event.output ?? {})],
          },
          {
            target: 'CONNECT_BLE_DEVICE',
            actions: ['cleanUp', assign(({ event }) => event.output ?? {})],
          },
        ],
        onError: { target: 'WAIT_FOR_DEVICE_CONNECTION', actions: 'reScan' },
      },
    },
    LENGTH_DETECTION: {
      always: { guard: not('isLedBandix'), target: 'CREATE_CLOUD_DEVICE' },
      on: { NEXT: 'CREATE_CLOUD_DEVICE' },
    },
    CREATE_CLOUD_DEVICE: {
      entry: 'createCloudDevice',
      always: [
        { guard: 'isAirPuvra', target: 'AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS' },
        { target: 'FINISHED' },
      ],
    },

    ...airPuvraWizard,

    ERROR: { entry: ['cleanUp', 'rejectDevice', 'reportError'], on: { RETRY: 'RETRY' } },
    RETRY: {
      invoke: {
        src: 'checkError',
        input,
        onDone: [
          { guard: ({ event }) => event.output, target: 'CREATE_KEYS' },
          { target: 'CHECK_LOCATION_PERMISSION' },
        ],
      },
    },
    FINISHED: { type: 'final', entry: 'configUpdate' },
  },
});
