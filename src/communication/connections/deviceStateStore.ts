import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { createFrameStore } from '#/core/store/createFrameStore';
import type { DeviceState } from '../messages/deviceState';
import { readDeviceState } from './readDeviceState';

interface DeviceStateStore {
  /** By local device id. */
  deviceState: Record<string, DeviceState>;
  /** Lays the given keys over the device's state, each value whole. */
  updateDeviceState(update: { localDeviceId: string; state: DeviceState }): void;
  resetAllState(): void;
  removeDeviceState(localDeviceId: string): void;
}

/** The latest state of every device, as it or the cloud reported it. */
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

/** A new object at each call: readers compare it entry by entry. */
export const getDeviceStatesByIdList =
  (localDeviceIds: readonly string[]) =>
  ({ deviceState }: WithDeviceState): Record<string, DeviceState> =>
    Object.fromEntries(
      localDeviceIds.filter((id) => Object.hasOwn(deviceState, id)).map((id) => [id, deviceState[id]!]),
    );
