/*
 * Builds the states that occur in pairs or share their transitions. In a pair, each state hands
 * over to the other until its guard finds the retry limit reached. The counters live in the
 * context, so they survive the change of state; without them, the pair would alternate endlessly.
 */
import { assign } from 'xstate';
import { assignError, input, onboarding } from './onboardingSetup';

/** Continues the setup as soon as the device answers in the home network, even if the wait has already timed out. */
export const untilDeviceAnswers = onboarding.createStateConfig({
  on: { UPDATE_CONNECTIONS: { actions: assign({ connections: ({ event }) => event.data }) } },
  always: { guard: 'hasDeviceConnection', target: 'LENGTH_DETECTION', actions: 'onConnect' },
});

/** Creates one of the two search states. They take turns, so that each attempt is a separate step. */
export const searchOverBluetooth = (otherSearch: 'BLE_SCAN' | 'RETRY_BLE_SCAN') =>
  onboarding.createStateConfig({
    entry: assign({ bleUuid: '', retriedDeviceId: '' }),
    invoke: {
      src: 'bleScan',
      input,
      onDone: [
        {
          // A search that finds nothing ends normally with undefined and uses up one of the
          // searches. A search that fails skips the remaining ones and goes straight to the
          // device's Wi-Fi.
          guard: ({ event }) => event.output !== undefined,
          target: 'CONNECT_BLE_DEVICE',
          actions: assign(({ event }) => ({
            bleUuid: event.output?.serviceUuid,
            advertisedName: event.output?.name,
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

/**
 * The guard is checked before the counter rises, so the sixth failure, with apcConnectRetries at
 * 5, ends in ERROR.
 */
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

/**
 * Repeats only the connection, not the joining of the Wi-Fi, and has its own counter, so earlier
 * failures to join don't reduce these six attempts.
 */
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
