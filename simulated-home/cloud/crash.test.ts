import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, watch } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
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
let restartedCloud: Cloud | undefined;

afterEach(async () => {
  await restartedCloud?.close();
  rmSync(folder, { recursive: true });
});

it('changes that the cloud has confirmed survive a crash during the next write', async () => {
  const { process: cloudProcess, url } = await startCloudProcess();
  const phone = await createCaller({ url }).register('crash@tovra.example');
  // Enough data that a write takes a while.
  const timers = Array.from({ length: 30_000 }, (_, id) => ({ id, name: 'x'.repeat(200) }));
  const saveRoom = (id: number) => phone('POST /settings', { timers, rooms: [{ id }] });
  await saveRoom(1);
  await saveRoom(2);

  const ended = once(cloudProcess, 'exit');
  const watcher = watch(folder, () => cloudProcess.kill('SIGKILL')); // the first change is in the middle of the write
  const lastConfirmed = await saveRoom(3).then(
    () => 3,
    () => 2,
  );
  await ended;
  watcher.close();

  restartedCloud = await startCloud({ ...options, log: console.error });
  const { body } = await createCaller(restartedCloud, phone.account)('GET /settings');
  const stored = body as { rooms: { id: number }[]; timers: object[] };
  expect(stored.timers).toHaveLength(30_000);
  expect(stored.rooms[0]!.id).toBeGreaterThanOrEqual(lastConfirmed);
});

/** Starts the cloud in a separate process, which can be killed. */
async function startCloudProcess() {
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
  return { process: child, url };
}
