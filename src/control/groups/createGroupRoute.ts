import type { Outcome } from '#/communication/clients/deviceClient';
import { isMessage, readOutcome } from '#/communication/clients/readOutcome';
import type { GroupState } from '#/communication/cloud/api/cloudService';
import { ConnectionType } from '#/communication/connections/connection';
import { findLink } from '#/communication/connections/findLink';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import type { DeliveryOutcome, Route } from '#/communication/pendingCommands/route';
import { sleep } from '#/core/time';

/**
 * How long to wait for the cloud's answer to a group command. After that, the command is also sent directly to the
 * devices that are connected at home, because the cloud may not answer at all.
 */
const CLOUD_TIMEOUT_MS = 1000;

/** Sends a single request to the cloud for many devices. Never rejects. */
export type SetGroupState = (states: GroupState[]) => Promise<Outcome>;

/**
 * Returns the outcome for one device from the cloud's answer for a group. If the answer doesn't mention the device, the
 * cloud has accepted the command.
 */
function findOutcome({ data, error }: Outcome, id: string): DeliveryOutcome {
  if (error) return 'lost';
  const answers: unknown[] = Array.isArray(data) ? data : [];
  const answer = answers.find((one) => isMessage(one) && one.deviceId === id);
  return answer ? readOutcome(answer) : 'taken';
}

/**
 * Returns a function that creates a route to one device of a group. If commands are sent over several of these routes
 * at the same moment, they share a single request to the cloud, so that the devices change together.
 */
export function createGroupRoute(setDeviceGroupState: SetGroupState) {
  let gathered: GroupState[] = [];
  let request: Promise<Outcome> | undefined;

  const addToBatch = (id: string, state: DeviceMessage): Promise<Outcome> => {
    gathered.push({ id, state });
    request ??= Promise.resolve().then(() => {
      const states = gathered;
      gathered = [];
      request = undefined;
      return setDeviceGroupState(states);
    });
    return request;
  };

  return (localDeviceId: string, id: string): Route => ({
    async deliver(delivery) {
      const cloudOutcome = addToBatch(id, delivery.message).then((outcome) => findOutcome(outcome, id));
      const earlyOutcome = await Promise.race([cloudOutcome, sleep(CLOUD_TIMEOUT_MS)]);
      if (earlyOutcome === 'taken') return earlyOutcome;
      // Devices at home can get the command without the cloud.
      const link = findLink(localDeviceId);
      const message = delivery.getRest();
      if (!message || link?.type !== ConnectionType.local) return cloudOutcome;
      const outcome = await link.client.deliver({ ...delivery, message });
      await cloudOutcome; // the cloud may still deliver the command late
      return outcome;
    },
  });
}
