import { clientActions } from '#/communication/clientSlice';
import type { Connection } from '#/communication/connections/connection';
import { CommandType } from '#/communication/messages/commands';
import { dispatch } from '#/core/store/storeAccess';
import { getDeviceTimeZone } from '#/devices/timeZones/getDeviceTimeZone';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { getTimeZone } from '#/platform/timeZone';

/**
 * Completes a device's setup and sends it the time zone. Call this after the device has connected in the home network
 * with its new keys.
 */
export function finishSetUp({ localDeviceId, client, ipAddress }: Connection): void {
  if (ipAddress) dispatch(clientActions.setClientIP({ localDeviceId, connectionIP: ipAddress }));
  const timezone = getDeviceTimeZone();
  void client?.send({ type: CommandType.GEO, timezone }, { disableOnErrorDisconnection: true });
  updateExistingDevice({
    localDeviceId,
    timezone,
    timeZoneName: getTimeZone(),
    onboardingComplete: true,
    debugId: 'setOnboardingComplete',
  });
}
