import { execFile } from 'node:child_process';
import { askHome } from './askHome.ts';
import { type ReachableAnswer, reachablePath } from './homeQuestions.ts';
import { type Hosts, isLoopback } from './hosts.ts';

/**
 * Round trip in milliseconds, or null when nothing answers in time. Every loopback address
 * answers by itself, so there the simulated home answers for its devices.
 */
export async function ping(
  host: string,
  timeout: number,
  { hosts, home }: { hosts: Hosts; home: string | null },
): Promise<number | null> {
  const start = performance.now();
  const address = await hosts.reach(host).catch(() => null); // there is no way, and so no answer
  if (!address) return null;
  const isThere = isLoopback(address) ? isReachable(home, address, timeout) : echo(address, timeout);
  return (await isThere) ? performance.now() - start : null;
}

async function isReachable(home: string | null, address: string, timeout: number): Promise<boolean> {
  if (!home) throw new Error('This phone was told of no home that could answer for its devices');
  try {
    return (await askHome<ReachableAnswer>(home, reachablePath(address), undefined, timeout)).reachable;
  } catch (error) {
    if ((error as Error).name === 'TimeoutError') return false;
    throw error;
  }
}

/** The system's own program may send an echo request; this process may not. */
function echo(address: string, timeout: number): Promise<boolean> {
  return new Promise((resolve, reject) => {
    execFile('ping', ['-n', '-c', '1', address], { timeout }, (error) => {
      if ((error as NodeJS.ErrnoException | null)?.code === 'ENOENT')
        reject(new Error('The program "ping" is missing on this machine'));
      else resolve(error === null);
    });
  });
}

/** Whether this machine has what it takes to ask others than the simulated home. */
export const canPing = (): Promise<boolean> =>
  echo('127.0.0.1', 1000).then(
    () => true,
    () => false,
  );
