import { create } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { appService, type FirmwareSummary } from '#/core/requests/appService';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById, UpdateState } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from './engine/FirmwareUpdateService';
import { UnsupportedDeviceError } from './engine/FirmwareUpdateStrategyFactory';
import { isSameVersion, type UpdateInfo } from './engine/updateInfo';

const TAG = 'useUpdateQueueStore';

/** A device for which the cloud offers another firmware version. */
export interface QueueItem {
  localDeviceId: string;
  updates: UpdateInfo[];
  isSelected: boolean;
}

type Queue = Record<string, QueueItem>;

/** The loading state of `allUpdates`. */
export const UpdateStatus = { fetching: 'fetching', fetched: 'fetched', unknown: 'unknown' } as const;
export type UpdateStatus = (typeof UpdateStatus)[keyof typeof UpdateStatus];

/** All firmware versions that the cloud has for a device, including older ones. */
export interface AllUpdatesEntry {
  localDeviceId: string;
  updates: FirmwareSummary[];
}

interface UpdateQueueStore {
  /** The devices with updates, by their local id. */
  queue: Queue;
  isRefreshing: boolean;
  /** The result of the last refresh of all devices. Missing before the first refresh. */
  lastRefresh?: 'complete' | 'failed';
  refreshedIds: readonly string[];
  /** Whether the home screen may remind the user to update devices that have just been set up. */
  isUpdateReminderVisible: boolean;
  updateReminderDeviceIds: string[];
  allUpdates: AllUpdatesEntry[];
  allUpdatesStatus: UpdateStatus;

  /**
   * Checks these devices for updates. Resolves to false if the check has failed for any device. Such a device keeps its
   * entry in the queue.
   */
  refreshQueue(devices: readonly DeviceRecord[], keepsSelection?: boolean): Promise<boolean>;
  /** Checks these devices for updates, unless a check has succeeded or is in progress. Keeps the user's selection. */
  refreshIfNeeded(devices: readonly DeviceRecord[]): Promise<void>;
  refreshQueueItem(device: DeviceRecord): Promise<void>;
  getQueueItem(localDeviceId: string): QueueItem | undefined;
  deleteQueueItem(localDeviceId: string): void;
  toggleQueueItemSelection(localDeviceId: string): void;
  selectAll(): void;
  setIsUpdateReminderVisible(isVisible: boolean): void;
  /** Shows the reminder if there is an update for a device that has just been set up. Never rejects. */
  checkUpdateReminder(device: DeviceRecord | undefined): Promise<void>;
  fetchAllUpdates(devices: readonly DeviceRecord[]): Promise<AllUpdatesEntry[]>;
}

/** Whether the device still exists and doesn't run all of the offered versions yet. */
export function isWaiting({ localDeviceId, updates }: QueueItem): boolean {
  const device = getDeviceById(localDeviceId)(getState());
  return (
    device !== undefined &&
    updates.some(({ updateTarget, latestFwSummary }) => {
      const installedVersion = updateTarget === 'mcu' ? device.mcuFirmwareVersion : device.firmwareVersion;
      return !isSameVersion(installedVersion, latestFwSummary.firmwareVersion);
    })
  );
}

async function checkDevice(device: DeviceRecord): Promise<QueueItem | undefined> {
  const { localDeviceId, updateState } = device;
  const updates = await FirmwareUpdateService.checkUpdate(device);
  return updates && { localDeviceId, updates, isSelected: updateState === UpdateState.Installing };
}

/** The firmware updates that are available to the user. The store is empty at each start of the app. */
export const useUpdateQueueStore = create<UpdateQueueStore>()((set, get) => {
  const setItem = (item: QueueItem) =>
    set(({ queue }) => ({ queue: { ...queue, [item.localDeviceId]: item } }));

  return {
    queue: {},
    isRefreshing: false,
    refreshedIds: [],
    isUpdateReminderVisible: false,
    updateReminderDeviceIds: [],
    allUpdates: [],
    allUpdatesStatus: UpdateStatus.unknown,

    async refreshQueue(devices, keepsSelection = false) {
      set({ isRefreshing: true });
      let isComplete = true;
      const found = await Promise.all(
        devices.map((device) =>
          checkDevice(device).catch((error) => {
            const { localDeviceId } = device;
            logger.error(TAG, 'Error checking updates for device:', localDeviceId, describeFailure(error));
            if (error instanceof UnsupportedDeviceError) return undefined;
            isComplete = false;
            return get().getQueueItem(localDeviceId);
          }),
        ),
      );
      // Devices may have been removed or updated in the meantime.
      const items = found.filter((item) => item !== undefined).filter(isWaiting);
      const wasSelected = ({ localDeviceId }: QueueItem) =>
        keepsSelection && get().getQueueItem(localDeviceId)?.isSelected === true;
      const queue: Queue = Object.fromEntries(
        items.map((item) => [
          item.localDeviceId,
          { ...item, isSelected: item.isSelected || wasSelected(item) },
        ]),
      );
      set(({ updateReminderDeviceIds }) => ({
        queue,
        isRefreshing: false,
        lastRefresh: isComplete ? 'complete' : 'failed',
        refreshedIds: devices.map(({ localDeviceId }) => localDeviceId),
        updateReminderDeviceIds: updateReminderDeviceIds.filter((id) => Object.hasOwn(queue, id)),
      }));
      logger.log(TAG, 'Queue refreshed for', items.length, 'devices');
      return isComplete;
    },

    async refreshIfNeeded(devices) {
      const { isRefreshing, lastRefresh, refreshedIds, refreshQueue } = get();
      const isNew = ({ localDeviceId }: DeviceRecord) => !refreshedIds.includes(localDeviceId);
      if (!isRefreshing && (lastRefresh !== 'complete' || devices.some(isNew)))
        await refreshQueue(devices, true);
    },

    async refreshQueueItem(device) {
      const item = await checkDevice(device);
      if (item && isWaiting(item)) setItem(item);
      else get().deleteQueueItem(device.localDeviceId);
    },

    getQueueItem: (localDeviceId) => ownEntry(get().queue, localDeviceId),

    deleteQueueItem: (localDeviceId) =>
      set(({ queue: { [localDeviceId]: _, ...queue }, updateReminderDeviceIds }) => ({
        queue,
        updateReminderDeviceIds: updateReminderDeviceIds.filter((id) => id !== localDeviceId),
      })),

    toggleQueueItemSelection(localDeviceId) {
      const item = get().getQueueItem(localDeviceId);
      if (item) setItem({ ...item, isSelected: !item.isSelected });
    },

    selectAll() {
      for (const item of Object.values(get().queue).filter(isWaiting)) setItem({ ...item, isSelected: true });
    },

    setIsUpdateReminderVisible: (isUpdateReminderVisible) => set({ isUpdateReminderVisible }),

    async checkUpdateReminder(device) {
      if (!device) return set({ isUpdateReminderVisible: false });
      const { localDeviceId } = device;
      try {
        const isDue = (await FirmwareUpdateService.checkUpdate(device)) !== undefined;
        set(({ updateReminderDeviceIds }) => {
          const others = updateReminderDeviceIds.filter((id) => id !== localDeviceId);
          return {
            isUpdateReminderVisible: isDue,
            updateReminderDeviceIds: isDue ? [...others, localDeviceId] : others,
          };
        });
      } catch (error) {
        logger.error(
          TAG,
          'Error checking update reminder for device:',
          localDeviceId,
          describeFailure(error),
        );
        set({ isUpdateReminderVisible: false });
      }
    },

    async fetchAllUpdates(devices) {
      set({ allUpdatesStatus: UpdateStatus.fetching });
      try {
        const allUpdates = await Promise.all(
          devices.map(async ({ localDeviceId, productId, hardwareRevision = '', firmwareVersion }) => ({
            localDeviceId,
            updates: await appService.getFirmwareList(
              productId,
              hardwareRevision,
              firmwareVersion?.toLowerCase(),
            ),
          })),
        );
        set({ allUpdates, allUpdatesStatus: UpdateStatus.fetched });
        return allUpdates;
      } catch (error) {
        logger.error(TAG, 'Error fetching all updates:', describeFailure(error));
        set({ allUpdatesStatus: UpdateStatus.unknown });
        throw error;
      }
    },
  };
});

export const useUpdateQueueLength = (): number =>
  useUpdateQueueStore(({ queue }) => Object.keys(queue).length);

export const useQueueAsList = (): QueueItem[] =>
  useUpdateQueueStore(useShallow(({ queue }) => Object.values(queue)));

export const useDeviceUpdateQueue = (localDeviceId: string): QueueItem | undefined =>
  useUpdateQueueStore(({ queue }) => ownEntry(queue, localDeviceId));

/** Whether there is an update for the device. */
export const useUpdateRequire = (localDeviceId: string): boolean =>
  useDeviceUpdateQueue(localDeviceId) !== undefined;
