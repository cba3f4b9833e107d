import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync, watch } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { createCaller } from '../testing/createCaller.ts';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-crash-'));
const options = {
  folder,
  host: '127.0.31.4',
  port: 0,
  household: { devices: [], rooms: [], deviceGroups: [] },
};
let cloud: Cloud | undefined;

afterEach(async () => {
  await cloud?.close();
  rmSync(folder, { recursive: true });
});

/** Starts the cloud in a separate process, which can be killed. */
async function startElsewhere() {
  const program = `
    import { startCloud } from './simulated-home/cloud/startCloud.ts';
    const cloud = await startCloud({ ...${JSON.stringify(options)}, log() {} });
    process.send(cloud.url);
  `;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', program], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  const url = await new Promise<string>((resolve, reject) => {
    child.once('message', (message) => resolve(String(message)));
    child.once('exit', (code) => reject(new Error(`The cloud ended with ${code}`)));
  });
  return { child, url };
}

test('changes that the cloud has confirmed survive a crash during the next write', async () => {
  const { child, url } = await startElsewhere();
  const phone = await createCaller({ url }).register('crash@tovra.example');
  const ended = new Promise((resolve) => child.once('exit', resolve));
  // Enough data that a write takes a while.
  const timers = Array.from({ length: 30_000 }, (_, id) => ({ id, name: 'x'.repeat(200) }));
  const watching = new AbortController();
  let accepted = 0;
  for (let next = 1; ; next++) {
    // Kills the cloud at the first change in the folder, which is in the middle of the third write.
    if (next === 3) watch(folder, { signal: watching.signal }, () => child.kill('SIGKILL'));
    const answer = await phone('POST /settings', { timers, rooms: [{ id: next }] }).catch(() => null);
    if (!answer) break;
    accepted = next;
  }
  await ended;
  watching.abort();
  expect(accepted).toBeGreaterThanOrEqual(2);

  cloud = await startCloud({ ...options, log: console.error });
  const { body } = await createCaller(cloud, phone.account)('GET /settings');
  const { rooms, timers: kept } = body as { rooms: { id: number }[]; timers: object[] };
  expect(kept).toHaveLength(30_000);
  expect(rooms[0]!.id).toBeGreaterThanOrEqual(accepted);
});
