import { assign } from 'xstate';
import { assignError, input, onboarding } from './onboardingSetup';

/** The run goes on as soon as its device answers at home, also when nobody expects that any more. */
export const untilDeviceAnswers = onboarding.createStateConfig({
  on: { UPDATE_CONNECTIONS: { actions: assign({ connections: ({ event }) => event.data }) } },
  always: { guard: 'hasDeviceConnection', target: 'LENGTH_DETECTION', actions: 'onConnect' },
});

/** The two searches take turns, so that each has a time of its own. */
export const searchOverBluetooth = (otherSearch: 'BLE_SCAN' | 'RETRY_BLE_SCAN') =>
  onboarding.createStateConfig({
    entry: assign({ bleUuid: '', returnsTo: '' }),
    invoke: {
      src: 'bleScan',
      input,
      onDone: [
        {
          guard: ({ event }) => event.output !== undefined,
          target: 'CONNECT_BLE_DEVICE',
          actions: assign(({ event }) => ({
            bleUuid: event.output?.serviceUuid,
            nameInAir: event.output?.name,
          })),
        },
        { guard: 'maxBleSearchReached', target: 'CONNECT_AP' },
        {
          target: otherSearch,
          actions: assign({ bleSearchRetries: ({ context }) => context.bleSearchRetries + 1 }),
        },
      ],
      onError: 'CONNECT_AP',
    },
  });

export const joinDeviceWifi = (otherAttempt: 'CONNECT_AP' | 'RETRY_CONNECT_AP') =>
  onboarding.createStateConfig({
    entry: 'stopListener',
    invoke: {
      src: 'connectAP',
      input,
      onDone: {
        target: 'CREATE_KEYS',
        actions: assign(({ event }) => event.output),
      },
      onError: [
        { guard: 'maxApcRetriesReached', target: 'ERROR', actions: assignError('CONNECT_AP') },
        {
          target: otherAttempt,
          actions: [
            assignError('CONNECT_AP'),
            assign({ apcConnectRetries: ({ context }) => context.apcConnectRetries + 1 }),
          ],
        },
      ],
    },
  });

export const connectToDevice = (otherAttempt: 'CONNECT_TCP' | 'RETRY_CONNECT_TCP') =>
  onboarding.createStateConfig({
    invoke: {
      src: 'createTCPSocket',
      input,
      onDone: 'GET_DEVICE_INFO',
      onError: [
        { guard: 'maxTcpRetriesReached', target: 'ERROR', actions: assignError('CONNECT_TCP') },
        {
          target: otherAttempt,
          actions: [
            assignError('CONNECT_TCP'),
            assign({ tcpConnectRetries: ({ context }) => context.tcpConnectRetries + 1 }),
          ],
        },
      ],
    },
  });
