import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, onTestFinished } from 'vitest';
import { createCaller } from '../testing/createCaller.ts';
import { testSubnet } from '../testing/testSubnet.ts';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

/** The cloud has the same options, and so the same data, before and after the crash. */
const cloudOptions = {
  folder: mkdtempSync(join(tmpdir(), 'cloud-crash-')),
  host: `${testSubnet()}.1`,
  port: 0,
  household: { devices: [], rooms: [], deviceGroups: [] },
};
let restartedCloud: Cloud | undefined;
afterEach(async () => {
  await restartedCloud?.close();
  rmSync(cloudOptions.folder, { recursive: true });
});

it('a saved room survives a crash of the cloud during the next save', async () => {
  const { cloud, url } = await startCloudThatCanCrash();
  const phone = await createCaller({ url }).register('kim@tovra.example');
  await phone('POST /settings', { rooms: [{ name: 'Attic' }] });

  cloud.send('crash at the next save');
  await once(cloud, 'message'); // the cloud is ready to crash
  const nextSave = phone('POST /settings', { rooms: [{ name: 'Cellar' }] });
  await expect(nextSave).rejects.toThrow(); // the cloud has crashed before it could answer

  restartedCloud = await startCloud({ ...cloudOptions, log: console.error });
  const { body } = await createCaller(restartedCloud, phone.account)('GET /settings');
  expect(body).toMatchObject({ rooms: [{ name: 'Attic' }] });
});

/** Starts the cloud in a separate process, which can kill itself: see `cloudThatCanCrash.ts`. */
async function startCloudThatCanCrash(): Promise<{ cloud: ChildProcess; url: string }> {
  const program = 'simulated-home/cloud/testing/cloudThatCanCrash.ts';
  const cloud = fork(program, [JSON.stringify(cloudOptions)], { execArgv: ['--import', 'tsx'] });
  onTestFinished(() => void cloud.kill());
  const failedStart = once(cloud, 'exit').then(([code]) => {
    throw new Error(`The cloud ended with code ${code} before it sent its URL`);
  });
  const [url] = await Promise.race([once(cloud, 'message'), failedStart]);
  return { cloud, url };
}
