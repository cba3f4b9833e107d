import { getState } from '#/core/store/storeAccess';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { queueSlot } from './slotQueue';

/** Devices keep the script of a scene beside the routine that plays it, and have to be told a new one. */
export function queueScene(sceneId: number): void {
  for (const { id, isEnabled, tasks } of getRoutines(getState())) {
    if (!isEnabled) continue;
    const playing = tasks.filter(({ lampTask, airPuvraTask }) =>
      [lampTask?.sceneId, airPuvraTask?.sceneId].includes(sceneId),
    );
    for (const localDeviceId of new Set(playing.flatMap(({ devices }) => devices)))
      queueSlot(localDeviceId, id);
  }
}
