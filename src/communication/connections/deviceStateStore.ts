import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { createFrameStore } from '#/core/store/createFrameStore';
import type { DeviceState } from '../messages/deviceState';
import { readDeviceState } from './readDeviceState';

interface DeviceStateStore {
  /** The keys are local device ids. */
  deviceState: Record<string, DeviceState>;
  /** Replaces the given values in the device's state. Nested objects aren't merged, but replaced as a whole. */
  updateDeviceState(update: { localDeviceId: string; state: DeviceState }): void;
  resetAllState(): void;
  removeDeviceState(localDeviceId: string): void;
}

/** The latest state of every device, as reported by the device or the cloud, or as just set by the user. */
export const useDeviceStateStore = createFrameStore<DeviceStateStore>((set) => ({
  deviceState: {},
  updateDeviceState({ localDeviceId, state }) {
    const news = readDeviceState(localDeviceId, state);
    set(({ deviceState }) => ({
      deviceState: { ...deviceState, [localDeviceId]: { ...deviceState[localDeviceId], ...news } },
    }));
  },
  resetAllState: () => set({ deviceState: {} }),
  removeDeviceState(localDeviceId) {
    logger.log('useDeviceStateStore', 'remove called');
    set(({ deviceState: { [localDeviceId]: _removed, ...deviceState } }) => ({ deviceState }));
  },
}));

type WithDeviceState = Pick<DeviceStateStore, 'deviceState'>;

export const getDeviceStateById =
  (localDeviceId: string | undefined) =>
  ({ deviceState }: WithDeviceState): DeviceState | undefined =>
    ownEntry(deviceState, localDeviceId);

export const getDeviceStateByMessageKey =
  (localDeviceId: string | undefined, messageKey: string) =>
  ({ deviceState }: WithDeviceState): unknown =>
    ownEntry(ownEntry(deviceState, localDeviceId) ?? {}, messageKey);

/** Returns a new object each time, so compare its entries, and not the object itself. */
export const getDeviceStatesByIdList =
  (localDeviceIds: readonly string[]) =>
  ({ deviceState }: WithDeviceState): Record<string, DeviceState> =>
    Object.fromEntries(
      localDeviceIds.filter((id) => Object.hasOwn(deviceState, id)).map((id) => [id, deviceState[id]!]),
    );
