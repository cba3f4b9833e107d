import { useConnectionStore } from '#/communication/connections/connectionStore';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { fetchState } from '#/control/deviceOperations';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getAllDevicesInGroups, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';

/*
 * The refreshes that start when the user pulls a list down. They don't wait for responses, which update the store.
 */

/** Syncs with the cloud, and broadcasts a call that first-generation devices on the home network answer. */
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
