import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import type { DeviceState } from '../../messages/deviceState';
import { createPurifierDebounce } from '../createPurifierDebounce';
import { connectDevice } from './connectDevice';

/** Starts an app without other devices, and connects an air purifier through the cloud. */
export function startPurifier() {
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  createTestStore([devicesSlice]);
  const purifier = createAirPurifier('purifier');
  dispatch(deviceActions.addDevice(purifier));
  const debounce = createPurifierDebounce();
  const client = connectDevice(purifier, 'cloud');
  return {
    client,
    /** Simulates a report of the purifier. */
    report: (values: DeviceState) => debounce('purifier', values),
    /** Returns the state of the purifier that the app shows. */
    shownState: () => useDeviceStateStore.getState().deviceState.purifier,
  };
}
