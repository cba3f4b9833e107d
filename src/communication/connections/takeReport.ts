import type { DeviceState } from '../messages/deviceState';
import { useDeviceStateStore } from './deviceStateStore';
import { pendingCommandsOf } from './pendingCommandsOf';

/** Stores a reported state, except for values that pending commands are about to change. */
export const takeReport = (localDeviceId: string, report: DeviceState): void =>
  useDeviceStateStore
    .getState()
    .updateDeviceState({ localDeviceId, state: pendingCommandsOf(localDeviceId).dropStaleValues(report) });
