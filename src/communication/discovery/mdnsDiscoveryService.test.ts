import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';

const calls: string[] = [];
let tell: (service: MdnsService) => void;
vi.mock('#/platform/mdns', () => ({
  startMdnsScan: async (type: string) => void calls.push(`scan ${type}`),
  stopMdnsScan: async () => void calls.push('stop'),
  onMdnsService: (_type: string, listener: (service: MdnsService) => void) => {
    tell = listener;
  },
}));

const scan = 'scan _pmrrest._tcp';
const lamp: MdnsService = { name: 'lamp', host: 'h', port: 3333, addresses: ['127.0.20.2'], txt: {} };

async function load() {
  vi.resetModules();
  return (await import('./mdnsDiscoveryService')).mdnsDiscoveryService;
}
/** What was asked of the phone since the last look. */
const after = (milliseconds: number) => {
  vi.advanceTimersByTime(milliseconds);
  return calls.splice(0);
};

beforeEach(() => {
  vi.useFakeTimers();
  calls.length = 0;
});
afterEach(() => vi.useRealTimers());

it('searches when the first handler comes; only the newest one hears, and may fail', async () => {
  const service = await load();
  const [first, second] = [vi.fn(), vi.fn().mockRejectedValueOnce(new Error('no'))];
  service.registerScan(first);
  expect(after(0)).toEqual([scan]);
  service.registerScan(second);
  expect(after(7999)).toEqual([]);
  expect(after(1)).toEqual(['stop']);
  tell(lamp);
  tell(lamp);
  expect(first).not.toHaveBeenCalled();
  expect(second.mock.calls).toEqual([[lamp], [lamp]]);
});

it('stops when the newest timed search is over, but not one that was started afresh', async () => {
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
