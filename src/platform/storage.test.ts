import { open, readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { documents } from './documents';
import { openStorage, secureStorage } from './storage';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

it('each key of each storage has its own value, however odd the names are', async () => {
  const keys = [
    '',
    '..',
    '../x',
    '/etc/passwd',
    'a/b',
    'a_b',
    'A_b',
    'ä',
    'x'.repeat(5000),
    'nul\0',
    'constructor',
  ];
  const names = ['one', 'two', '../two'];
  const writes: Promise<void>[] = [];
  for (const name of names)
    for (const key of keys) writes.push(openStorage(name).setItem(key, `${key} in ${name}`));
  await Promise.all(writes);

  await phone.restart();

  for (const name of names)
    for (const key of keys) expect(await openStorage(name).getItem(key)).toBe(`${key} in ${name}`);
  // No name has led out of the storage's own folder: next to it are only the phone's other folders.
  expect(await readdir(phone.folder)).toEqual(['documents', 'incoming', 'secrets', 'storage']);
});

it('the last of many writes wins, even if none was awaited', async () => {
  const storage = openStorage('state');
  const writes = Array.from({ length: 100 }, (_, index) => storage.setItem('root', `state ${index}`));
  expect(await storage.getItem('root')).toBe('state 99');

  await Promise.all(writes);
  await phone.restart();

  expect(await storage.getItem('root')).toBe('state 99');
});

it('a removed value is gone, and can be removed again', async () => {
  const storage = openStorage('state');
  await storage.setItem('root', 'state');

  await storage.removeItem('root');

  expect(await storage.getItem('root')).toBeNull();
  await storage.removeItem('root');
});

it('reads and writes while the phone is disconnected happen in order when it is back', async () => {
  const storage = openStorage('state');
  await storage.setItem('key', 'before');
  await phone.stop();

  const firstRead = storage.getItem('key');
  const firstWrite = storage.setItem('key', 'first');
  const secondWrite = storage.setItem('key', 'second');
  const secondRead = storage.getItem('key');
  const thirdWrite = storage.setItem('key', 'third');
  const secretWrite = secureStorage.setItem('token', 'secret');
  await phone.restart();

  expect(await firstRead).toBe('before');
  expect(await secondRead).toBe('second');
  await Promise.all([firstWrite, secondWrite, thirdWrite, secretWrite]);
  expect(await storage.getItem('key')).toBe('third');
  expect(await secureStorage.getItem('token')).toBe('secret');
});

it('only the user can read the files with secrets', async () => {
  await secureStorage.setItem('token', 'secret');

  const folder = join(phone.folder, 'secrets');
  const [file = ''] = await readdir(folder);
  expect((await stat(folder)).mode & 0o777).toBe(0o700);
  expect((await stat(join(folder, file))).mode & 0o777).toBe(0o600);
});

describe('a phone that is stopped while its disk hangs', () => {
  let resumeDisk: () => void;

  beforeEach(async () => {
    resumeDisk = await blockDisk();
    const writes = [
      openStorage('state').setItem('root', 'last'),
      secureStorage.setItem('token', 'last'),
      documents.write('log', 'last'),
    ];
    for (const write of writes) write.catch(() => {}); // the phone ends before it can answer
    // The phone answers calls in order. So it has received the writes when it answers this one.
    await openStorage('state').getItem('other');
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

    await vi.waitFor(() => {
      vi.advanceTimersByTime(5000);
      expect(onEnd).toHaveBeenCalled();
    });
  });

  /** Makes all writes to the disk hang until the returned function is called. */
  async function blockDisk(): Promise<() => void> {
    // Each write ends with `sync`. All open files share this method, but Node exports no class for them.
    const anyFile = await open(phone.folder);
    const sync = vi.spyOn(Object.getPrototypeOf(anyFile), 'sync');
    await anyFile.close();
    onTestFinished(() => sync.mockRestore());
    let resume = () => {};
    sync.mockReturnValue(new Promise<void>((resolve) => (resume = resolve)));
    return resume;
  }

  /** Returns the contents of the files in one of the phone's folders. */
  async function readFiles(folder: string): Promise<string[]> {
    const names = await readdir(join(phone.folder, folder));
    return Promise.all(names.map((name) => readFile(join(phone.folder, folder, name), 'utf8')));
  }
});
