import { onTestFinished, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';

/** The devices that the app searches for: those that serve requests at home. */
const DEVICE_TYPE = '_pmrrest._tcp';

/** Starts the discovery service again, with fake timers, and on a phone that only records what the service requests. */
export async function startDiscovery() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  const requests: string[] = [];
  const note = (request: 'scan' | 'stop', type: string) =>
    void requests.push(type === DEVICE_TYPE ? request : `${request} for ${type}`);
  let announce = (_service: MdnsService): void => {
    throw new Error('The service does not listen to announcements');
  };
  vi.doMock('#/platform/mdns', () => ({
    startMdnsScan: async (type: string) => note('scan', type),
    stopMdnsScan: async (type: string) => note('stop', type),
    onMdnsService: (_type: string, listener: typeof announce) => {
      announce = listener;
    },
  }));
  vi.resetModules();
  const { mdnsDiscoveryService } = await import('../mdnsDiscoveryService');

  return {
    service: mdnsDiscoveryService,
    /** What the service has requested from the phone: "scan" or "stop". */
    requests,
    /** Simulates the announcement of a device. */
    announce: (service: MdnsService) => announce(service),
  };
}
