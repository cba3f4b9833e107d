import { useConnectionStore } from '#/communication/connections/connectionStore';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { fetchState } from '#/control/deviceOperations';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getAllDevicesInGroups, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';

/*
 * What pulling a list down starts. The answers arrive like any other report.
 */

/** Calls for the devices at home: the first generation answers the broadcast. */
function callDevices(): void {
  dispatch(repeatBroadcastSignal());
  dispatch(syncDevicesRoomsSignal());
}

export function refreshRooms(): void {
  callDevices();
  useConnectionStore.getState().fetchState();
}

export function refreshDevices(): void {
  callDevices();
  mdnsDiscoveryService.scanNetworkWithTimeOut();
  useConnectionStore.getState().fetchState();
}

export function refreshGroups(): void {
  callDevices();
  for (const id of getAllDevicesInGroups(getDeviceGroups(getState()))) fetchState(id, true);
}
