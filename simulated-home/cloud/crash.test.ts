import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, watch } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { createCaller } from '../testing/createCaller.ts';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-crash-'));
/** The cloud starts with these options before the crash, and again after it. */
const cloudOptions = {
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

it('changes that the cloud has confirmed survive a crash during the next change', async () => {
  const { process: cloudProcess, url } = await startCloudProcess();
  const phone = await createCaller({ url }).register('crash@tovra.example');
  // Enough data that a write takes a while.
  const timers = Array.from({ length: 30_000 }, (_, id) => ({ id, name: 'x'.repeat(200) }));
  const saveRoom = (name: string) => phone('POST /settings', { timers, rooms: [{ name }] });
  await saveRoom('Attic');

  const crash = killAtNextWrite(cloudProcess); // happens while the cloud saves "Cellar"
  const isConfirmed = await saveRoom('Cellar').then(
    () => true,
    () => false, // the cloud crashed before it could answer
  );
  await crash;

  restartedCloud = await startCloud({ ...cloudOptions, log: console.error });
  const { body } = await createCaller(restartedCloud, phone.account)('GET /settings');
  const stored = body as { rooms: { name: string }[]; timers: object[] };
  expect(stored.timers).toHaveLength(30_000);
  // The cloud may have stored the change, but not yet confirmed it.
  expect(stored.rooms[0]!.name).toBeOneOf(isConfirmed ? ['Cellar'] : ['Attic', 'Cellar']);
});

/** Kills the cloud at the first change in its folder, when it has begun to write. Resolves when the process has ended. */
async function killAtNextWrite(cloudProcess: ChildProcess): Promise<void> {
  const watcher = watch(folder, () => cloudProcess.kill('SIGKILL'));
  await once(cloudProcess, 'exit');
  watcher.close();
}

/** Starts the cloud in a separate process, which can be killed. */
async function startCloudProcess() {
  const program = `
    import { startCloud } from './simulated-home/cloud/startCloud.ts';
    const cloud = await startCloud({ ...${JSON.stringify(cloudOptions)}, log() {} });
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
