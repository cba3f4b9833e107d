import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { isConnected } from '#/communication/connections/findLink';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { warnS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { findTask, hasTasksFor } from './slotPuts';
import { isForNewerApp, queueCheck } from './slotQueue';
import { isTimerOn } from './timerCommands';

const TAG = 'AppLaunchManager';

/** Ids in a device's list that belong to no routine: -1 marks an empty slot, and slot 0 plays effects. */
const NO_ROUTINES: readonly number[] = [-1, 0];

interface DeviceSlots {
  device: DeviceRecord;
  usedSlots: ReadonlySet<number>;
}

/** Compares the routines on the devices with the shared list, and queues all differences. */
export async function checkRoutines(
  sendBatchCommand: CloudApi['sendBatchCommand'],
  signal: AbortSignal,
): Promise<void> {
  if (getAllDevices(getState()).length === 0) return;
  try {
    await homeSync.untilRead();
    const found = signal.aborted ? [] : await requestSlotLists(sendBatchCommand);
    queueAll(found, findMissing);
    if (!found.some((slots) => findSurplus(slots).length > 0)) return;
    // Routines that seem surplus may be from a phone that couldn't report them while the cloud was down. Give that
    // phone time to do so.
    await sleep(connectionTimeouts.settling);
    await homeSync.untilRead();
    if (!signal.aborted) queueAll(found, findSurplus);
  } catch (error) {
    warnS(TAG, 'checkRoutines', error);
  }
}

async function requestSlotLists(sendBatchCommand: CloudApi['sendBatchCommand']): Promise<DeviceSlots[]> {
  const devices = getAllDevices(getState());
  const listCommand = { type: CommandType.ROUTINE, action: CommandRoutineAction.LIST };
  const batch = devices
    .filter(({ localDeviceId }) => isConnected(localDeviceId))
    .flatMap(({ cloudDeviceId }) => (cloudDeviceId ? { id: cloudDeviceId, firstCommand: listCommand } : []));
  if (batch.length === 0) return [];
  const answer = await sendBatchCommand(batch);
  return (answer?.firstCommandResponse ?? []).flatMap(({ deviceId, routines }) => {
    const device = devices.find(({ cloudDeviceId }) => cloudDeviceId === deviceId);
    return device && routines ? { device, usedSlots: new Set(routines.map(({ id }) => id)) } : [];
  });
}

function queueAll(found: readonly DeviceSlots[], find: (slots: DeviceSlots) => number[]): void {
  for (const slots of found) for (const id of find(slots)) queueCheck(slots.device.localDeviceId, id);
}

const getEnabled = () => getRoutines(getState()).filter(({ isEnabled }) => isEnabled);

const findMissing = ({ device, usedSlots }: DeviceSlots): number[] =>
  getEnabled().flatMap((routine) =>
    !usedSlots.has(routine.id) && findTask(routine, device) ? routine.id : [],
  );

function findSurplus({ device, usedSlots }: DeviceSlots): number[] {
  // If only newer apps know this type of device, this app can't tell which routines belong there, and keeps them all.
  const mayBelongHere = (routine: Routine) => !hasTasksFor(device) || findTask(routine, device);
  const expected = new Set([
    ...NO_ROUTINES,
    ...getEnabled()
      .filter(mayBelongHere)
      .map(({ id }) => id),
  ]);
  return [...usedSlots].filter(
    (id) => !expected.has(id) && !isTimerOn(device.localDeviceId, id) && !isForNewerApp(id),
  );
}
