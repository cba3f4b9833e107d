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
  { phoneAddress, hosts, home }: { phoneAddress: string; hosts: Hosts; home: string | null },
): Promise<number | null> {
  if (!hosts.hears(host)) return null;
  const start = performance.now();
  if (isLoopback(phoneAddress)) {
    if (!home) throw new Error('This phone was told of no home that could answer for its devices');
    const isReachable = await askHome(new URL(reachablePath(host), home), timeout);
    return isReachable ? performance.now() - start : null;
  }
  const address = await hosts.lookUp(host);
  return address && (await echo(address, timeout)) ? performance.now() - start : null;
}

function askHome(url: URL, timeout: number): Promise<boolean> {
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
