import { open, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { documents } from './documents';
import { openStorage, secureStorage } from './storage';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The simulated phone keeps the app's data in a folder on this machine.
let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

describe('a phone that is stopped while it saves a text', () => {
  it.each([
    ['storage', () => openStorage('state').setItem('root', 'last text')],
    ['secrets', () => secureStorage.setItem('token', 'last text')],
    ['documents', () => documents.write('log', 'last text')],
  ])('waits for a slow disk, so that the text is in the folder "%s"', async (folder, saveText) => {
    const resumeDisk = await makeDiskHangDuring(saveText);

    const stopped = phone.stop();
    setTimeout(resumeDisk, 300);
    await stopped;

    expect(await readFiles(folder)).toContain('last text');
  });

  it('gives up after some seconds if the disk never responds', async () => {
    await makeDiskHangDuring(() => openStorage('state').setItem('root', 'last text'));
    skipWaitingTimes();

    await expect(phone.stop()).resolves.toBeUndefined();
  });
});

/**
 * Starts a write to the phone's disk, which then hangs in the middle of it. Returns a function that makes the disk work
 * again.
 */
async function makeDiskHangDuring(write: () => Promise<unknown>): Promise<() => void> {
  // The phone also saves something at its start. That has finished once it has saved this.
  await openStorage('state').setItem('root', 'first');

  // The phone saves each file with the method `sync`. Node doesn't export the class of open files that has this method.
  const anyFile = await open(process.execPath);
  await anyFile.close();
  const fileClass: typeof anyFile = Object.getPrototypeOf(anyFile);

  let resume = () => {};
  const untilResumed = new Promise<void>((resolve) => (resume = resolve));
  const sync = vi.spyOn(fileClass, 'sync').mockReturnValue(untilResumed);
  onTestFinished(() => {
    sync.mockRestore();
    resume(); // so that the phone closes the file
  });

  write().catch(() => {}); // rejects if the phone ends before it can answer
  await vi.waitFor(() => expect(sync).toHaveBeenCalled());
  return resume;
}

/** Makes every timeout end at once, until the test has finished. */
function skipWaitingTimes(): void {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  vi.setTimerTickMode('nextTimerAsync');
  onTestFinished(() => void vi.useRealTimers());
}

/** Returns the contents of all files in one of the phone's folders. */
async function readFiles(folder: string): Promise<string[]> {
  const names = await readdir(join(phone.folder, folder));
  return Promise.all(names.map((name) => readFile(join(phone.folder, folder, name), 'utf8')));
}
