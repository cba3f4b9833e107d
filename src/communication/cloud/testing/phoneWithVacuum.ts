import { onTestFinished, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { createVacuum } from '#/devices/testing/deviceRecords';
import { publishState } from '../../clients/publishState';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { pendingCommandsOf } from '../../connections/pendingCommandsOf';
import { handleCloudEvents } from '../handleCloudEvents';
import { settingsSyncSlice } from '../sync/settingsSyncSlice';
import { connectDevice } from './connectDevice';
import { createFakeChannel } from './createFakeChannel';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));

const START = { type: 'request', cleaning: 'on' };
const STOP = { type: 'request', cleaning: 'off' };

/**
 * Starts a phone that is connected to a vacuum at home, and to the cloud. The cloud passes on what the account's other
 * phones send, without saying who has sent it.
 */
export function startPhoneWithVacuum() {
  vi.useFakeTimers();
  useDeviceStateStore.getState().resetAllState();
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice]).dispatch(
    accountActions.setAccountToken('account-token'),
  );
  const vacuum = connectDevice(createVacuum('vacuum'), 'local');
  const cloud = createFakeChannel();
  const stopListening = handleCloudEvents(cloud, () => {});
  onTestFinished(() => {
    stopListening();
    useConnectionStore.getState().setAllConnections({});
    vi.useRealTimers();
  });

  /** Does what the app does with each command: it shows the new state, and sends it to the vacuum and to other phones. */
  function send(command: typeof START) {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'vacuum', state: command });
    publishState({ emit: () => {} }, 'vacuum', command);
    void pendingCommandsOf('vacuum').submit(command, vacuum);
  }
  const receive = (command: typeof START) =>
    cloud.receive('syncDeviceState', { deviceState: [{ deviceId: 'vacuum', state: command }] });

  return {
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    userStartsVacuum: () => send(START),
    userStopsVacuum: () => send(STOP),
    vacuumRefusesCommands: () => void vacuum.deliver.mockResolvedValue('refused'),
    otherPhoneStartsVacuum: () => receive(START),
    cloudSendsBackStart: () => receive(START),

    /** Returns the commands that the phone has sent to the vacuum: "start" or "stop". */
    sentToVacuum: () => vacuum.deliver.mock.calls.map(([{ message }]) => COMMANDS[String(message.cleaning)]),
    /** Returns what the phone shows: "cleaning" or "stopped". */
    shownState: () => STATES[String(useDeviceStateStore.getState().deviceState.vacuum?.cleaning)],
  };
}

const COMMANDS: Record<string, string> = { on: 'start', off: 'stop' };
const STATES: Record<string, string> = { on: 'cleaning', off: 'stopped' };
