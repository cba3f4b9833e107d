import { vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';

/** Creates a store with one device. `onStoreChange` is called for every further change of the store. */
export function startWithDevice(device: DeviceRecord) {
  const onStoreChange = vi.fn();
  const store = createTestStore([devicesSlice], onStoreChange);
  store.dispatch(deviceActions.addDevice(device));
  onStoreChange.mockClear();
  return {
    onStoreChange,
    dispatch: store.dispatch,
    readRecord: () => store.getState().devices[device.localDeviceId],
  };
}
