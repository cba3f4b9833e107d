import { execFile } from 'node:child_process';
import { get } from 'node:http';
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
  const isThere = isLoopback(address) ? askHome(home, address, timeout) : echo(address, timeout);
  return (await isThere) ? performance.now() - start : null;
}

async function askHome(home: string | null, address: string, timeout: number): Promise<boolean> {
  if (!home) throw new Error('This phone was told of no home that could answer for its devices');
  const url = new URL(reachablePath(address), home);
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(timeout);
    const failed = (error: Error) => (signal.aborted ? resolve(false) : reject(error));
    get(url, { signal, agent: false }, async (answer) => {
      try {
        const chunks: Buffer[] = [];
        for await (const chunk of answer) chunks.push(chunk);
        const said: Partial<ReachableAnswer> = JSON.parse(Buffer.concat(chunks).toString());
        resolve(said.reachable === true);
      } catch (error) {
        failed(error as Error);
      }
    }).on('error', failed);
  });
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
