import type { PhoneEvents } from '../calls.ts';
import type { Hosts } from '../hosts.ts';

/** A network in which every host is in reach, at its own address. */
export const openNetwork: Hosts = {
  lookUp: async () => null,
  canReceiveFrom: () => true,
  reach: async (host) => host,
};

/** Creates a page that only handles the events that a test needs. */
export const createPage = (events: Partial<PhoneEvents>) => events as PhoneEvents;

/** Creates a page that receives data over TCP and UDP, but handles none of it before `stopBeingBusy` is called. */
export function createBusyPage() {
  const received: Buffer[] = [];
  let stopBeingBusy = () => {};
  const isHandled = new Promise<void>((resolve) => {
    stopBeingBusy = resolve;
  });
  const receive = (_id: number, bytes: Uint8Array) => {
    received.push(Buffer.from(bytes));
    return isHandled;
  };
  const events = createPage({
    tcpClosed: () => {},
    tcpData: receive,
    udpMessage: receive,
  });
  return { events, received, stopBeingBusy };
}
