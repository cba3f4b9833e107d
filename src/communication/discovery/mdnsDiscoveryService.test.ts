import { describe, expect, it, vi } from 'vitest';
import { startDiscovery } from './testing/startDiscovery';

// The phone can scan the home network, so that devices announce themselves. `requests` lists what the app has requested
// from the phone.

describe('a handler for announcements', () => {
  const lamp = { name: 'lamp', host: 'h', port: 3333, addresses: ['127.0.20.2'], txt: {} };

  it('starts a scan if it is the first handler', async () => {
    const { service, requests } = await startDiscovery();

    service.registerScan(vi.fn());
    service.registerScan(vi.fn());

    expect(requests).toEqual(['scan']);
  });

  it('replaces the previous handler', async () => {
    const { service, announce } = await startDiscovery();
    const previous = vi.fn();
    const latest = vi.fn();
    service.registerScan(previous);
    service.registerScan(latest);

    announce(lamp);

    expect(previous).not.toHaveBeenCalled();
    expect(latest.mock.calls).toEqual([[lamp]]);
  });

  it('is called again even if it has failed', async () => {
    const { service, announce } = await startDiscovery();
    const handler = vi.fn().mockRejectedValueOnce(new Error('no'));
    service.registerScan(handler);

    announce(lamp);
    announce(lamp);

    expect(handler).toHaveBeenCalledTimes(2);
  });
});

describe('`scanNetworkWithTimeOut`', () => {
  it('stops the scan after eight seconds by default', async () => {
    const { service, requests } = await startDiscovery();
    service.scanNetworkWithTimeOut();

    vi.advanceTimersByTime(7_999);
    expect(requests).toEqual(['scan']);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual(['scan', 'stop']);
  });

  it('replaces the timeout of an earlier scan', async () => {
    const { service, requests } = await startDiscovery();
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkWithTimeOut(5_000);

    vi.advanceTimersByTime(4_999);
    expect(requests).toEqual(['scan', 'scan']);

    vi.advanceTimersByTime(1);
    expect(requests).toEqual(['scan', 'scan', 'stop']);
  });
});

describe('`scanNetworkUntilStopCommand`', () => {
  it('scans until the app stops it', async () => {
    const { service, requests } = await startDiscovery();
    service.scanNetworkUntilStopCommand();

    vi.advanceTimersByTime(60_000);
    expect(requests).toEqual(['scan']);

    service.stopScan();
    expect(requests).toEqual(['scan', 'stop']);
  });

  // The phone can only stop all scans together.
  it('is also stopped by the timeout of an earlier scan', async () => {
    const { service, requests } = await startDiscovery();
    service.scanNetworkWithTimeOut(2_000);
    service.scanNetworkUntilStopCommand();

    vi.advanceTimersByTime(2_000);

    expect(requests).toEqual(['scan', 'scan', 'stop']);
  });
});

it('`refreshScan` replaces an earlier scan, and also ends its timeout', async () => {
  const { service, requests } = await startDiscovery();
  service.scanNetworkWithTimeOut(2_000);

  service.refreshScan();
  expect(requests).toEqual(['scan', 'stop', 'scan']);

  vi.advanceTimersByTime(60_000);
  expect(requests).toEqual(['scan', 'stop', 'scan']); // the new scan goes on
});
