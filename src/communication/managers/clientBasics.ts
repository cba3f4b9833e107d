import { updateKnownDevice } from '#/devices/updateKnownDevice';
import type { BaseClientOptions } from '../clients/clientOptions';
import { applyClientEvent } from '../connections/applyClientEvent';
import { ordersOf } from '../connections/ordersOf';
import type { Surroundings } from './surroundings';

/** A list without an end: the device itself uses this id. */
const NO_ROUTINE = -1;

/** What every client is given, whatever its route. */
export const clientBasics = ({
  channel,
}: Surroundings): Omit<BaseClientOptions, 'device' | 'onDisconnect'> => ({
  wsClient: channel,
  storeDispatcher: applyClientEvent,
  ordersOf,
  onRoutineListChange: (localDeviceId, routines) =>
    updateKnownDevice({
      localDeviceId,
      routineInfoList: routines.flatMap(({ id }) => (id === NO_ROUTINE ? [] : { id })),
      routineInfoUpdatedAt: Date.now(),
      debugId: 'onRoutineListChange',
    }),
});
