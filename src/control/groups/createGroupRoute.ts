import type { Outcome } from '#/communication/clients/deviceClient';
import { isMessage, readOutcome } from '#/communication/clients/readOutcome';
import type { GroupState } from '#/communication/cloud/api/cloudService';
import { ConnectionType } from '#/communication/connections/connection';
import { findLink } from '#/communication/connections/findLink';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import type { DeliveryOutcome, Route } from '#/communication/orders/route';
import { sleep } from '#/core/time';

/** A cloud that takes longer may not answer at all, and the app shows the new state already. */
const PATIENCE_MS = 1000;

/** One request of the cloud for many devices; never fails. */
export type SetGroupState = (states: GroupState[]) => Promise<Outcome>;

/** What a group's answer says of one device. A cloud that tells nothing of it has taken the order. */
function findOutcome({ data, error }: Outcome, id: string): DeliveryOutcome {
  if (error) return 'lost';
  const answers: unknown[] = Array.isArray(data) ? data : [];
  const answer = answers.find((one) => isMessage(one) && one.deviceId === id);
  return answer ? readOutcome(answer) : 'taken';
}

/**
 * The route of a group in which the cloud has to reach somebody: what leaves for its members in one
 * moment is one request, so that they change together. Answers each member's own way onto it.
 */
export function createGroupRoute(setDeviceGroupState: SetGroupState) {
  let gathered: GroupState[] = [];
  let request: Promise<Outcome> | undefined;

  const join = (id: string, state: DeviceMessage): Promise<Outcome> => {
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
    async carry(delivery) {
      const sent = join(id, delivery.message).then((outcome) => findOutcome(outcome, id));
      const soon = await Promise.race([sent, sleep(PATIENCE_MS)]);
      if (soon === 'taken') return soon;
      // Who is at home needs no cloud for it.
      const link = findLink(localDeviceId);
      const message = delivery.getRest();
      if (!message || link?.type !== ConnectionType.local) return sent;
      const outcome = await link.client.carry({ ...delivery, message });
      await sent; // the cloud may still bring it, late
      return outcome;
    },
  });
}
