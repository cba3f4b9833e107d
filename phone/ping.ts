import { execFile } from 'node:child_process';
import { fetchFromHome } from './fetchFromHome.ts';
import { type ReachableAnswer, reachablePath } from './homeRequests.ts';
import { type Hosts, isLoopback } from './hosts.ts';

/**
 * Returns the round-trip time in milliseconds, or null if there is no answer in time. Loopback addresses always answer,
 * so the simulated home is asked whether a device is there.
 */
export async function ping(
  host: string,
  timeout: number,
  { hosts, home }: { hosts: Hosts; home: string | null },
): Promise<number | null> {
  const start = performance.now();
  const address = await hosts.reach(host).catch(() => null); // a host that can't be reached doesn't answer
  if (!address) return null;
  const isThere = isLoopback(address) ? isReachable(home, address, timeout) : echo(address, timeout);
  return (await isThere) ? performance.now() - start : null;
}

async function isReachable(home: string | null, address: string, timeout: number): Promise<boolean> {
  if (!home) throw new Error(`Cannot ping ${address}: the phone was started without a simulated home`);
  try {
    return (await fetchFromHome<ReachableAnswer>(home, reachablePath(address), undefined, timeout)).reachable;
  } catch (error) {
    if ((error as Error).name === 'TimeoutError') return false;
    throw error;
  }
}

/** Uses the system's `ping` program, since this process isn't allowed to send echo requests. */
function echo(address: string, timeout: number): Promise<boolean> {
  return new Promise((resolve, reject) => {
    execFile('ping', ['-n', '-c', '1', address], { timeout }, (error) => {
      if ((error as NodeJS.ErrnoException | null)?.code === 'ENOENT')
        reject(new Error('This machine has no "ping" command'));
      else resolve(error === null);
    });
  });
}

/** Whether this machine can ping hosts outside the simulated home. */
export const canPing = (): Promise<boolean> =>
  echo('127.0.0.1', 1000).then(
    () => true,
    () => false,
  );
