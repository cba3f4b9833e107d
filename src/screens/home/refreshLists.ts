import { useConnectionStore } from '#/communication/connections/connectionStore';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { fetchState } from '#/control/deviceOperations';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getAllDevicesInGroups, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';

/*
 * Refreshes a list when the user pulls it down. The functions return at once, and the responses update the store.
 */

/** Syncs with the cloud, and makes first-generation devices on the home network connect to the phone. */
function syncAndBroadcast(): void {
  dispatch(repeatBroadcastSignal());
  dispatch(syncDevicesRoomsSignal());
}

export function refreshRooms(): void {
  syncAndBroadcast();
  useConnectionStore.getState().fetchState();
}

export function refreshDevices(): void {
  syncAndBroadcast();
  mdnsDiscoveryService.scanNetworkWithTimeOut();
  useConnectionStore.getState().fetchState();
}

export function refreshGroups(): void {
  syncAndBroadcast();
  for (const id of getAllDevicesInGroups(getDeviceGroups(getState()))) fetchState(id, true);
}
