import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';

/*
 * The phone scans the network for devices that announce themselves. This service starts and stops the scans.
 * `registerScan` sets the only handler, which receives the announcements.
 */

/** What the app has requested from the phone: "scan" or "stop". */
const requests: string[] = [];
let scannedType: string;
/** Simulates the announcement of a device. */
let announce: (service: MdnsService) => void;

vi.mock('#/platform/mdns', () => ({
  startMdnsScan: async (type: string) => {
    scannedType = type;
    requests.push('scan');
  },
  stopMdnsScan: async () => void requests.push('stop'),
  onMdnsService: (_type: string, listener: (service: MdnsService) => void) => {
    announce = listener;
  },
}));

let service: typeof import('./mdnsDiscoveryService').mdnsDiscoveryService;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetModules();
  requests.length = 0;
  service = (await import('./mdnsDiscoveryService')).mdnsDiscoveryService;
});
afterEach(() => vi.useRealTimers());

describe('a handler for announcements', () => {
  const lamp: MdnsService = { name: 'lamp', host: 'h', port: 3333, addresses: ['127.0.20.2'], txt: {} };

  it('starts a scan if it is the first handler', () => {
    service.registerScan(vi.fn());
    service.registerScan(vi.fn());

    expect(requests).toEqual(['scan']);
    expect(scannedType).toBe('_pmrrest._tcp'); // devices that serve requests at home
  });

  it('replaces the previous handler', () => {
    const previous = vi.fn();
    const latest = vi.fn();
    service.registerScan(previous);
    service.registerScan(latest);

    announce(lamp);

    expect(previous).not.toHaveBeenCalled();
    expect(latest.mock.calls).toEqual([[lamp]]);
  });

  it('is called again even if it has failed', () => {
    const handler = vi.fn().mockRejectedValueOnce(new Error('no'));
    service.registerScan(handler);

    announce(lamp);
    announce(lamp);

    expect(handler).toHaveBeenCalledTimes(2);
  });
});

describe('a scan', () => {
  it('stops after eight seconds by default', () => {
    service.scanNetworkWithTimeOut();

    vi.advanceTimersByTime(7_999);
    expect(requests).toEqual(['scan']);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual(['scan', 'stop']);
  });

  it('replaces the timeout of the previous scan', () => {
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkWithTimeOut(5_000);

    vi.advanceTimersByTime(4_999);
    expect(requests).toEqual(['scan', 'scan']);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual(['scan', 'scan', 'stop']);
  });

  it('without a timeout of its own keeps that of the previous scan', () => {
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkUntilStopCommand();

    vi.advanceTimersByTime(2_000);

    expect(requests).toEqual(['scan', 'scan', 'stop']);
  });

  it('has no timeout after a restart', () => {
    service.scanNetworkWithTimeOut(2_000);
    service.refreshScan();

    vi.advanceTimersByTime(60_000);

    expect(requests).toEqual(['scan', 'stop', 'scan']);
  });
});
