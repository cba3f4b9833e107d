import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { isConnected } from '#/communication/connections/findLink';
import { connectionTimes } from '#/communication/connectionTimes';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { warnS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { findTask, knowsTasksFor } from './slotPuts';
import { checkSlot, isForNewerApp } from './slotQueue';
import { isTimerOn } from './timerState';

const TAG = 'AppLaunchManager';

/** A device's mark of an empty slot, and the slot of effects. */
const NO_ROUTINES: readonly number[] = [-1, 0];

interface HeldSlots {
  device: DeviceRecord;
  held: ReadonlySet<number>;
}

/** Compares what the devices hold with the home as the cloud has it, once after the start, and queues what differs. */
export async function checkRoutines(
  sendBatchCommand: CloudApi['sendBatchCommand'],
  signal: AbortSignal,
): Promise<void> {
  if (getAllDevices(getState()).length === 0) return;
  try {
    await homeExchange.untilRead();
    const found = signal.aborted ? [] : await askDevices(sendBatchCommand);
    queueAll(found, findMissing);
    if (!found.some((slots) => findSurplus(slots).length > 0)) return;
    // Another phone that could not reach the cloud either may have yet to tell of its routines.
    await sleep(connectionTimes.settling);
    await homeExchange.untilRead();
    if (!signal.aborted) queueAll(found, findSurplus);
  } catch (error) {
    warnS(TAG, 'checkRoutines', error);
  }
}

async function askDevices(sendBatchCommand: CloudApi['sendBatchCommand']): Promise<HeldSlots[]> {
  const devices = getAllDevices(getState());
  const askForList = { type: CommandType.ROUTINE, action: CommandRoutineAction.LIST };
  const batch = devices
    .filter(({ localDeviceId }) => isConnected(localDeviceId))
    .flatMap(({ cloudDeviceId }) => (cloudDeviceId ? { id: cloudDeviceId, firstCommand: askForList } : []));
  if (batch.length === 0) return [];
  const answer = await sendBatchCommand(batch);
  return (answer?.firstCommandResponse ?? []).flatMap(({ deviceId, routines }) => {
    const device = devices.find(({ cloudDeviceId }) => cloudDeviceId === deviceId);
    return device && routines ? { device, held: new Set(routines.map(({ id }) => id)) } : [];
  });
}

function queueAll(found: readonly HeldSlots[], find: (slots: HeldSlots) => number[]): void {
  for (const slots of found) for (const id of find(slots)) checkSlot(slots.device.localDeviceId, id);
}

const getEnabled = () => getRoutines(getState()).filter(({ isEnabled }) => isEnabled);

const findMissing = ({ device, held }: HeldSlots): number[] =>
  getEnabled().flatMap((routine) => (!held.has(routine.id) && findTask(routine, device) ? routine.id : []));

function findSurplus({ device, held }: HeldSlots): number[] {
  // What a routine means to a device that only newer apps know, they know as well.
  const isMeant = (routine: Routine) => !knowsTasksFor(device) || findTask(routine, device);
  const wanted = new Set([
    ...NO_ROUTINES,
    ...getEnabled()
      .filter(isMeant)
      .map(({ id }) => id),
  ]);
  return [...held].filter(
    (id) => !wanted.has(id) && !isTimerOn(device.localDeviceId, id) && !isForNewerApp(id),
  );
}
