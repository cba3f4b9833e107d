import { open } from 'node:fs/promises';
import { expect, onTestFinished, vi } from 'vitest';
import { openStorage } from '../storage';

/**
 * Starts a write to the phone's disk, which then hangs in the middle of it. Returns a function that makes the disk work
 * again.
 */
export async function makeDiskHangDuring(write: () => Promise<unknown>): Promise<() => void> {
  // The phone also saves something at its start. That has finished once it has saved this.
  await openStorage('state').setItem('root', 'first');

  // The phone saves each file with the method `sync`. Node doesn't export the class of open files that has this method.
  const anyFile = await open(process.execPath);
  await anyFile.close();
  const fileClass: typeof anyFile = Object.getPrototypeOf(anyFile);

  let resume = () => {};
  const untilResumed = new Promise<void>((resolve) => (resume = resolve));
  const sync = vi.spyOn(fileClass, 'sync').mockReturnValue(untilResumed);
  onTestFinished(() => sync.mockRestore());

  write().catch(() => {}); // rejects if the phone ends before it can answer
  await vi.waitFor(() => expect(sync).toHaveBeenCalled());
  return resume;
}
