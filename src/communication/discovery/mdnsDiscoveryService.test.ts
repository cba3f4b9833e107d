/*
 * Checks which scans the discovery service requests from the phone, and which handler gets the
 * announcements. The module for mDNS is replaced by one that notes each request in `requests` and
 * keeps the service's listener in `announce`. Tests call the service, move the fake clock, and
 * compare the order of the requests.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';
import type { mdnsDiscoveryService } from './mdnsDiscoveryService';

// The phone can scan the home network, so that devices announce themselves.

/** What the app has requested from the phone. */
const requests: string[] = [];
const SCAN = 'scan _pmrrest._tcp';
const STOP = 'stop _pmrrest._tcp';
/** Passes an announcement to the app. */
let announce: (service: MdnsService) => void;

// Vitest moves this call above the imports. The functions use `requests` and `announce` only when
// the service calls them, and by then both exist. Requests are noted synchronously, so tests
// needn't wait for the promises.
vi.mock('#/platform/mdns', () => ({
  startMdnsScan: async (type: string) => void requests.push(`scan ${type}`),
  stopMdnsScan: async (type: string) => void requests.push(`stop ${type}`),
  onMdnsService: (_type: string, listener: typeof announce) => {
    announce = listener;
  },
}));

let service: typeof mdnsDiscoveryService;

beforeEach(async () => {
  vi.useFakeTimers();
  // Emptied rather than replaced, because the mock keeps writing to this same array.
  requests.length = 0;
  // Until the service registers a listener, an announcement makes the test fail.
  announce = () => {
    throw new Error('The app does not listen to announcements');
  };
  vi.resetModules(); // the app has only one service, which would keep the handler of the test before
  service = (await import('./mdnsDiscoveryService')).mdnsDiscoveryService;
});
afterEach(() => vi.useRealTimers());

describe('a handler for announcements', () => {
  const lamp = { name: 'lamp', host: 'h', port: 3333, addresses: ['127.0.20.2'], txt: {} };

  it('starts a scan if it is the first handler', () => {
    service.registerScan(vi.fn());
    service.registerScan(vi.fn());

    expect(requests).toEqual([SCAN]);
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

    // The handler is called before announce() returns, so both calls can be counted at once. The
    // service catches the rejection of the first one.
    announce(lamp);
    announce(lamp);

    expect(handler).toHaveBeenCalledTimes(2);
  });
});

describe('a scan with a timeout', () => {
  it('ends after eight seconds by default', () => {
    service.scanNetworkWithTimeOut();

    vi.advanceTimersByTime(7_999);
    expect(requests).toEqual([SCAN]);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual([SCAN, STOP]);
  });

  it('replaces the timeout of an earlier scan', () => {
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkWithTimeOut(5_000);

    // At 4,999 ms the first timeout of 2,000 ms would long have caused a stop, had the second scan
    // not cleared it.
    vi.advanceTimersByTime(4_999);
    expect(requests).toEqual([SCAN, SCAN]);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual([SCAN, SCAN, STOP]);
  });
});

describe('a scan without a timeout', () => {
  it('goes on until the app stops it', () => {
    service.scanNetworkUntilStopCommand();

    // Far longer than the default timeout of eight seconds, which must not apply here.
    vi.advanceTimersByTime(60_000);
    expect(requests).toEqual([SCAN]);

    service.stopScan();
    expect(requests).toEqual([SCAN, STOP]);
  });

  // The phone can only stop all scans together.
  it('is also stopped by the timeout of an earlier scan', () => {
    // The scan without a timeout leaves the pending timer alone, so the stop still comes at 2,000
    // ms.
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkUntilStopCommand();

    vi.advanceTimersByTime(2_000);

    expect(requests).toEqual([SCAN, SCAN, STOP]);
  });
});

it('a refreshed scan replaces an earlier one, and also ends its timeout', () => {
  service.scanNetworkWithTimeOut(2_000);

  // Stops first, which clears the timer, and then scans. In the other order, the stop would end
  // the new scan.
  service.refreshScan();
  expect(requests).toEqual([SCAN, STOP, SCAN]);

  vi.advanceTimersByTime(60_000);
  expect(requests).toEqual([SCAN, STOP, SCAN]); // the new scan goes on
});
