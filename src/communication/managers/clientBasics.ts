import { updateExistingDevice } from '#/devices/updateExistingDevice';
import type { BaseClientOptions } from '../clients/clientOptions';
import { applyClientEvent } from '../connections/applyClientEvent';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import type { ManagerDependencies } from './managerDependencies';

/** The id of an empty slot in a device's list of routines. */
const NO_ROUTINE = -1;

/** The options that all clients share. */
export const clientBasics = ({
  channel,
}: ManagerDependencies): Omit<BaseClientOptions, 'device' | 'onDisconnect'> => ({
  wsClient: channel,
  storeDispatcher: applyClientEvent,
  pendingCommandsOf,
  onRoutineListChange: (localDeviceId, routines) =>
    updateExistingDevice({
      localDeviceId,
      routineInfoList: routines.flatMap(({ id }) => (id === NO_ROUTINE ? [] : { id })),
      routineInfoUpdatedAt: Date.now(),
      debugId: 'onRoutineListChange',
    }),
});
