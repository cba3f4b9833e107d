import { vi } from 'vitest';
import { BaseDeviceClient } from '../../clients/BaseDeviceClient';
import type { DeviceClient } from '../../clients/deviceClient';
import type { Connection } from '../../connections/connection';
import { useConnectionStore } from '../../connections/connectionStore';

/** How the connection of one device has changed. */
interface ConnectionChange {
  before: Connection | undefined;
  now: Connection | undefined;
  /** Whether the device had a link at home whose end nobody had reported. */
  hadWorkingLinkAtHome: boolean;
  /** Whether the cause was the end of a link that the device no longer used. */
  isCausedByEndOfReplacedLink: boolean;
}

/** Calls `check` for every change of a connection. */
export function followConnections(check: (change: ConnectionChange) => void) {
  const replacedClients = new Set<DeviceClient>();
  const endedClients = new Set<DeviceClient>();
  let isCausedByEndOfReplacedLink = false;
  let replacedLinkEnds = 0;

  const stop = useConnectionStore.subscribe(({ connections }, { connections: connectionsBefore }) => {
    for (const id of Object.keys({ ...connectionsBefore, ...connections })) {
      const [before, now] = [connectionsBefore[id], connections[id]];
      if (before === now) continue;
      if (before?.client && before.client !== now?.client) replacedClients.add(before.client);
      const hadWorkingLinkAtHome =
        before?.type === 'local' && before.status === 'connected' && !endedClients.has(before.client!);
      check({ before, now, hadWorkingLinkAtHome, isCausedByEndOfReplacedLink });
    }
  });

  const { disconnect } = BaseDeviceClient.prototype;
  const spy = vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mockImplementation(function (
    this: BaseDeviceClient,
    options,
  ) {
    endedClients.add(this);
    isCausedByEndOfReplacedLink = replacedClients.has(this);
    if (isCausedByEndOfReplacedLink) replacedLinkEnds++;
    disconnect.call(this, options);
    isCausedByEndOfReplacedLink = false;
  });

  return {
    /** Makes a client that is no longer in use report the end of its link. */
    endReplacedLinkOf(localDeviceId: string): void {
      [...replacedClients].findLast(({ device }) => device.localDeviceId === localDeviceId)?.disconnect();
    },
    countReplacedLinkEnds: () => replacedLinkEnds,
    stop(): void {
      stop();
      spy.mockRestore();
    },
  };
}
