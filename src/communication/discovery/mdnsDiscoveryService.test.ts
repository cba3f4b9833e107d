import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';

/** What the app has requested from the phone: "scan" or "stop". */
const requests: string[] = [];
let announce: (service: MdnsService) => void;
vi.mock('#/platform/mdns', () => ({
  startMdnsScan: async (type: string) => {
    expect(type).toBe('_pmrrest._tcp');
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

  it('starts a scan of eight seconds if it is the first one', () => {
    service.registerScan(vi.fn());
    service.registerScan(vi.fn());

    vi.advanceTimersByTime(7999);
    expect(requests).toEqual(['scan']);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual(['scan', 'stop']);
  });

  it('replaces the previous one', () => {
    const replaced = vi.fn();
    const latest = vi.fn();
    service.registerScan(replaced);
    service.registerScan(latest);

    announce(lamp);

    expect(replaced).not.toHaveBeenCalled();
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
  it('stops when the latest timeout ends', () => {
    service.scanNetworkWithTimeOut();
    service.scanNetworkWithTimeOut(2000);
    service.scanNetworkUntilStopCommand(); // keeps that timeout

    vi.advanceTimersByTime(1999);
    expect(requests).toEqual(['scan', 'scan', 'scan']);

    vi.advanceTimersByTime(10_000);
    expect(requests).toEqual(['scan', 'scan', 'scan', 'stop']);
  });

  it('has no timeout after a refresh', () => {
    service.scanNetworkWithTimeOut(2000);
    service.refreshScan();

    vi.advanceTimersByTime(60_000);

    expect(requests).toEqual(['scan', 'stop', 'scan']);
  });
});
