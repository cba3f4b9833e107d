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

/** A device for which the cloud offers another firmware. */
export interface QueueItem {
  localDeviceId: string;
  updates: UpdateInfo[];
  /** Chosen for the next run. */
  isSelected: boolean;
}

type Queue = Record<string, QueueItem>;

/** How far the list of all images is. */
export const UpdateStatus = { fetching: 'fetching', fetched: 'fetched', unknown: 'unknown' } as const;
export type UpdateStatus = (typeof UpdateStatus)[keyof typeof UpdateStatus];

/** Everything that the cloud holds for a device, newer and older. */
export interface AllUpdatesEntry {
  localDeviceId: string;
  updates: FirmwareSummary[];
}

interface UpdateQueueStore {
  /** By local device id. */
  queue: Queue;
  isRefreshing: boolean;
  /** How the last question about all devices ended; nothing before the first one. */
  lastRefresh?: 'complete' | 'failed';
  /** The devices that it was about. */
  refreshedIds: readonly string[];
  /** The home screen may remind of new devices that want an update. */
  isUpdateReminderVisible: boolean;
  /** The devices it reminds of. */
  updateReminderDeviceIds: string[];
  allUpdates: AllUpdatesEntry[];
  allUpdatesStatus: UpdateStatus;

  /** Asks for all devices; answers whether the cloud could say it of each. One that it couldn't keeps its entry. */
  refreshQueue(devices: readonly DeviceRecord[], keepsSelection?: boolean): Promise<boolean>;
  /**
   * The same, unless the cloud has answered for all of them since the start or login, or is being asked. The user has
   * not asked for it, and so keeps what he has chosen.
   */
  refreshOnce(devices: readonly DeviceRecord[]): Promise<void>;
  refreshQueueItem(device: DeviceRecord): Promise<void>;
  getQueueItem(localDeviceId: string): QueueItem | undefined;
  deleteQueueItem(localDeviceId: string): void;
  toggleQueueItemSelection(localDeviceId: string): void;
  selectAll(): void;
  setIsUpdateReminderVisible(isVisible: boolean): void;
  /** Reminds of a device that has just been set up if it wants an update. Never fails. */
  checkUpdateReminder(device: DeviceRecord | undefined): Promise<void>;
  fetchAllUpdates(devices: readonly DeviceRecord[]): Promise<AllUpdatesEntry[]>;
}

/** Whether the device is still there and doesn't run yet what it is offered. */
export function isWaiting({ localDeviceId, updates }: QueueItem): boolean {
  const device = getDeviceById(localDeviceId)(getState());
  return (
    device !== undefined &&
    updates.some(({ updateTarget, latestFwSummary }) => {
      const runs = updateTarget === 'mcu' ? device.mcuFirmwareVersion : device.firmwareVersion;
      return !isSameVersion(runs, latestFwSummary.firmwareVersion);
    })
  );
}

async function ask(device: DeviceRecord): Promise<QueueItem | undefined> {
  const { localDeviceId, updateState } = device;
  const updates = await FirmwareUpdateService.checkUpdate(device);
  return updates && { localDeviceId, updates, isSelected: updateState === UpdateState.Installing };
}

/** The firmware updates that wait for the user; it starts empty with the app. */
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
          ask(device).catch((error) => {
            const { localDeviceId } = device;
            logger.error(TAG, 'Error checking updates for device:', localDeviceId, describeFailure(error));
            if (error instanceof UnsupportedDeviceError) return undefined;
            isComplete = false;
            return get().getQueueItem(localDeviceId);
          }),
        ),
      );
      // Devices may have been removed or updated while the cloud was asked.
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

    async refreshOnce(devices) {
      const { isRefreshing, lastRefresh, refreshedIds, refreshQueue } = get();
      const isNew = ({ localDeviceId }: DeviceRecord) => !refreshedIds.includes(localDeviceId);
      if (!isRefreshing && (lastRefresh !== 'complete' || devices.some(isNew)))
        await refreshQueue(devices, true);
    },

    async refreshQueueItem(device) {
      const item = await ask(device);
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

/** Whether an update waits for the device. */
export const useUpdateRequire = (localDeviceId: string): boolean =>
  useDeviceUpdateQueue(localDeviceId) !== undefined;
