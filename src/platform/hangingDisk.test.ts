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

describe('a phone that is stopped while its disk hangs', () => {
  let resumeDisk: () => void;

  beforeEach(async () => {
    resumeDisk = await makeWritesHang();
    const writes = [
      openStorage('state').setItem('root', 'last'),
      secureStorage.setItem('token', 'last'),
      documents.write('log', 'last'),
    ];
    for (const write of writes) write.catch(() => {}); // the phone ends before it can answer
    await openStorage('state').getItem('other'); // answered after the phone has received the writes
  });

  it('completes the last writes if the disk works again soon', async () => {
    setTimeout(resumeDisk, 300); // while the phone is stopping

    await phone.stop();

    for (const folder of ['storage', 'secrets', 'documents'])
      expect(await readFiles(folder), folder).toContain('last');
  });

  it('ends even if the disk never responds', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const onEnd = vi.fn();

    void phone.stop().then(onEnd);

    // The phone gives up some seconds after it has closed its connections. The clock is moved on until then.
    await vi.waitFor(() => {
      vi.advanceTimersByTime(5000);
      expect(onEnd).toHaveBeenCalled();
    });
  });

  /** Makes all writes to the disk hang until the returned function is called. */
  async function makeWritesHang(): Promise<() => void> {
    let resume = () => {};
    const untilResumed = new Promise<void>((resolve) => (resume = resolve));
    // Each write ends with a call of `sync`, a method that all open files inherit from the same class.
    const anyFile = await open(phone.folder);
    const fileClass = Object.getPrototypeOf(anyFile);
    await anyFile.close();
    const sync = vi.spyOn(fileClass, 'sync').mockReturnValue(untilResumed);
    onTestFinished(() => sync.mockRestore());
    return resume;
  }

  /** Returns the contents of the files in one of the phone's folders. */
  async function readFiles(folder: string): Promise<string[]> {
    const names = await readdir(join(phone.folder, folder));
    return Promise.all(names.map((name) => readFile(join(phone.folder, folder, name), 'utf8')));
  }
});
