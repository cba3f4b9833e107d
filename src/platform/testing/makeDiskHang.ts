import { open } from 'node:fs/promises';
import { onTestFinished, vi } from 'vitest';

/** Stops the phone from saving files until the returned function is called or the test ends. */
export async function makeDiskHang(): Promise<() => void> {
  // The phone saves each file with the method `sync`. Node doesn't export the class of open files that has this method.
  const anyFile = await open(process.execPath);
  await anyFile.close();
  const fileClass: typeof anyFile = Object.getPrototypeOf(anyFile);

  let resume = () => {};
  const untilResumed = new Promise<void>((resolve) => (resume = resolve));
  const sync = vi.spyOn(fileClass, 'sync').mockReturnValue(untilResumed);
  onTestFinished(() => sync.mockRestore());
  return resume;
}
