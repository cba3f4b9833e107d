import { create } from 'zustand';
import { ownEntry } from '#/core/ownEntry';

/** A device for which the cloud offers a newer firmware. */
export interface QueueItem {
  localDeviceId: string;
}

interface UpdateQueueStore {
  /** By local device id. */
  queue: Record<string, QueueItem>;
  /** The home screen may remind of new devices that want an update. */
  isUpdateReminderVisible: boolean;
  /** The devices it reminds of. */
  updateReminderDeviceIds: string[];
  setIsUpdateReminderVisible(isVisible: boolean): void;
}

/** The firmware updates that wait for the user; it starts empty with the app. */
export const useUpdateQueueStore = create<UpdateQueueStore>()((set) => ({
  queue: {},
  isUpdateReminderVisible: false,
  updateReminderDeviceIds: [],
  setIsUpdateReminderVisible: (isUpdateReminderVisible) => set({ isUpdateReminderVisible }),
}));

export const useUpdateQueueLength = (): number =>
  useUpdateQueueStore(({ queue }) => Object.keys(queue).length);

/** Whether an update waits for the device. */
export const useUpdateRequire = (localDeviceId: string): boolean =>
  useUpdateQueueStore(({ queue }) => ownEntry(queue, localDeviceId) !== undefined);
