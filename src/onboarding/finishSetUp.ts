import { clientActions } from '#/communication/clientSlice';
import type { Connection } from '#/communication/connections/connection';
import { CommandType } from '#/communication/messages/commands';
import { dispatch } from '#/core/store/storeAccess';
import { getDeviceTimeZone } from '#/devices/timeZones/getDeviceTimeZone';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

/** The device has answered at home with its key: it learns the time zone, and counts as set up from now on. */
export function finishSetUp({ localDeviceId, client, ipAddress }: Connection): void {
  if (ipAddress) dispatch(clientActions.setClientIP({ localDeviceId, connectionIP: ipAddress }));
  const timezone = getDeviceTimeZone();
  void client?.send({ type: CommandType.GEO, timezone }, { disableOnErrorDisconnection: true });
  updateKnownDevice({ localDeviceId, timezone, onboardingComplete: true, debugId: 'setOnboardingComplete' });
}
