import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { getPhoneFacts } from './device';
import { documents } from './documents';
import { openStorage, secureStorage } from './storage';
import { makeDiskHang } from './testing/makeDiskHang';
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
    await openStorage('state').setItem('root', 'first'); // the phone has then also finished what it saves at its start
    resumeDisk = await makeDiskHang();
  });

  async function sendToPhone(write: () => Promise<unknown>): Promise<void> {
    write().catch(() => {}); // rejects if the phone ends before it can answer
    await getPhoneFacts(); // requests arrive in order, so the phone has received the write, too
  }

  it.each([
    { folder: 'storage', write: () => openStorage('state').setItem('root', 'last') },
    { folder: 'secrets', write: () => secureStorage.setItem('token', 'last') },
    { folder: 'documents', write: () => documents.write('log', 'last') },
  ])('completes the last write to $folder if the disk works again soon', async ({ folder, write }) => {
    await sendToPhone(write);
    setTimeout(resumeDisk, 300); // while the phone is stopping

    await phone.stop();

    expect(await readFiles(folder)).toContain('last');
  });

  it('ends even if the disk never responds', async () => {
    await sendToPhone(() => openStorage('state').setItem('root', 'last'));
    speedUpTimeouts(); // the phone gives up after some seconds
    const onEnd = vi.fn();

    void phone.stop().then(onEnd);

    await vi.waitFor(() => expect(onEnd).toHaveBeenCalled());
  });
});

/** Makes all timeouts pass 100 times as fast until the test ends. */
function speedUpTimeouts(): void {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const clock = setInterval(() => vi.advanceTimersByTime(1000), 10);
  onTestFinished(() => {
    clearInterval(clock);
    vi.useRealTimers();
  });
}

/** Returns the contents of the files in one of the phone's folders. */
async function readFiles(folder: string): Promise<string[]> {
  const names = await readdir(join(phone.folder, folder));
  return Promise.all(names.map((name) => readFile(join(phone.folder, folder, name), 'utf8')));
}
