import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { createCaller } from '../testing/createCaller.ts';
import { startCloudThatCanCrash } from '../testing/startCloudThatCanCrash.ts';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

/** The cloud has the same options, and so the same data, before and after the crash. */
const cloudOptions = {
  folder: mkdtempSync(join(tmpdir(), 'cloud-crash-')),
  host: '127.0.31.4',
  port: 0,
  household: { devices: [], rooms: [], deviceGroups: [] },
};
let restartedCloud: Cloud | undefined;
afterEach(async () => {
  await restartedCloud?.close();
  rmSync(cloudOptions.folder, { recursive: true });
});

it('a saved room survives a crash of the cloud during the next save', async () => {
  const cloud = await startCloudThatCanCrash(cloudOptions);
  const phone = await createCaller(cloud).register('kim@tovra.example');
  await phone('POST /settings', { rooms: [{ name: 'Attic' }] });

  await cloud.crashAtNextSave();
  const nextSave = phone('POST /settings', { rooms: [{ name: 'Cellar' }] });
  await expect(nextSave).rejects.toThrow(); // the cloud has crashed before it could answer

  restartedCloud = await startCloud({ ...cloudOptions, log: console.error });
  const { body } = await createCaller(restartedCloud, phone.account)('GET /settings');
  expect(body).toMatchObject({ rooms: [{ name: 'Attic' }] });
});
