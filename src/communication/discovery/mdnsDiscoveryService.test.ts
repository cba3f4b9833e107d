import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';

const calls: string[] = [];
let announce: (service: MdnsService) => void;
vi.mock('#/platform/mdns', () => ({
  startMdnsScan: async (type: string) => void calls.push(`scan ${type}`),
  stopMdnsScan: async () => void calls.push('stop'),
  onMdnsService: (_type: string, listener: (service: MdnsService) => void) => {
    announce = listener;
  },
}));

const scan = 'scan _pmrrest._tcp';
const lamp: MdnsService = { name: 'lamp', host: 'h', port: 3333, addresses: ['127.0.20.2'], txt: {} };

async function load() {
  vi.resetModules();
  return (await import('./mdnsDiscoveryService')).mdnsDiscoveryService;
}
/** Lets time pass, and returns what was requested from the phone since the last call. */
const after = (milliseconds: number) => {
  vi.advanceTimersByTime(milliseconds);
  return calls.splice(0);
};

beforeEach(() => {
  vi.useFakeTimers();
  calls.length = 0;
});
afterEach(() => vi.useRealTimers());

it('starts with the first handler, and calls only the latest one, even if it fails', async () => {
  const service = await load();
  const [first, second] = [vi.fn(), vi.fn().mockRejectedValueOnce(new Error('no'))];
  service.registerScan(first);
  expect(after(0)).toEqual([scan]);
  service.registerScan(second);
  expect(after(7999)).toEqual([]);
  expect(after(1)).toEqual(['stop']);
  announce(lamp);
  announce(lamp);
  expect(first).not.toHaveBeenCalled();
  expect(second.mock.calls).toEqual([[lamp], [lamp]]);
});

it('stops when the latest timeout ends, but not after a refresh', async () => {
  const service = await load();
  service.scanNetworkWithTimeOut();
  service.scanNetworkWithTimeOut(2000);
  service.scanNetworkUntilStopCommand();
  expect(after(1999)).toEqual([scan, scan, scan]);
  expect(after(10_000)).toEqual(['stop']);
  service.scanNetworkWithTimeOut(2000);
  service.refreshScan();
  expect(after(60_000)).toEqual([scan, 'stop', scan]);
});
