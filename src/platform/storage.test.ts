import { mkdir, open, readdir, readFile, stat, symlink, writeFile } from 'node:fs/promises';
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

describe('storage', () => {
  it('keeps instances and keys apart, whatever their names are', async () => {
    const names = [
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
    const stores = [openStorage('one'), openStorage('two'), openStorage('../two')];
    await Promise.all(
      stores.flatMap((store, at) => names.map((name) => store.setItem(name, `${at} ${name}`))),
    );
    await phone.restart();
    for (const [at, store] of stores.entries())
      for (const name of names) expect(await store.getItem(name)).toBe(`${at} ${name}`);
    expect(await readdir(phone.folder)).toEqual(['documents', 'incoming', 'secrets', 'storage']);
  });

  it('ends up with the last of many writes that were not awaited', async () => {
    const store = openStorage('state');
    const writes = Array.from({ length: 100 }, (_, i) => store.setItem('root', `state ${i}`));
    expect(await store.getItem('root')).toBe('state 99');
    const removal = store.removeItem('other');
    await Promise.all([...writes, removal]);
    await phone.restart();
    expect(await store.getItem('root')).toBe('state 99');
    await store.removeItem('root');
    expect(await store.getItem('root')).toBeNull();
  });

  it('queues calls for a lost phone, and answers them in order once it is back', async () => {
    const store = openStorage('state');
    await store.setItem('a', 'before');
    await phone.stop();
    const read = store.getItem('a');
    const writes = [store.setItem('a', 'first'), store.setItem('a', 'second')];
    const readBetween = store.getItem('a');
    writes.push(store.setItem('a', 'third'));
    const secret = secureStorage.setItem('token', 's3cret');
    await phone.restart();
    expect(await Promise.all([read, readBetween])).toEqual(['before', 'second']);
    await Promise.all([...writes, secret]);
    expect(await store.getItem('a')).toBe('third');
    expect(await secureStorage.getItem('token')).toBe('s3cret');
  });

  it('keeps secrets where only the user can read them', async () => {
    await secureStorage.setItem('token', 's3cret');
    const folder = join(phone.folder, 'secrets');
    const [file = ''] = await readdir(folder);
    expect((await stat(join(folder, file))).mode & 0o777).toBe(0o600);
    expect((await stat(folder)).mode & 0o777).toBe(0o700);
  });
});

describe('documents', () => {
  it('writes, appends, renames and deletes in the order of the calls', async () => {
    void documents.write('logs/a.txt', 'one ');
    void documents.append('logs/a.txt', 'two ');
    void documents.append('logs/a.txt', 'three');
    void documents.rename('logs/a.txt', 'old/b.txt');
    expect(await documents.readText('old/b.txt')).toBe('one two three');
    expect(await documents.exists('logs/a.txt')).toBe(false);
    await documents.delete('old/b.txt');
    expect(await documents.exists('old/b.txt')).toBe(false);
    await expect(documents.read('old/b.txt')).rejects.toThrow('ENOENT');
  });

  it.each([
    '',
    '.',
    '..',
    '../storage',
    'a/../../x',
    '/etc/passwd',
    'a//b',
    'a\\..\\b',
    'nul\0',
    'away/x',
    'away',
  ])('refuses the path %j', async (path) => {
    const elsewhere = join(phone.folder, 'elsewhere');
    await mkdir(elsewhere);
    await writeFile(join(elsewhere, 'x'), 'private');
    await symlink(elsewhere, join(phone.folder, 'documents', 'away'));
    await documents.write('mine', 'mine');
    for (const attempt of [
      documents.read(path),
      documents.write(path, 'x'),
      documents.append(path, 'x'),
      documents.delete(path),
      documents.rename('mine', path),
      documents.exists(path),
    ])
      await expect(attempt).rejects.toThrow('documents folder');
    expect(await readFile(join(elsewhere, 'x'), 'utf8')).toBe('private');
  });
});

describe('a phone that ends', () => {
  /** Makes all writes to the disk hang. Returns a function that lets them finish. */
  async function stopDisk() {
    const handle = await open(phone.folder);
    const sync = vi.spyOn(Object.getPrototypeOf(handle), 'sync');
    await handle.close();
    onTestFinished(() => sync.mockRestore());
    let goOn = () => {};
    sync.mockReturnValue(new Promise<void>((resolve) => (goOn = resolve)));
    return goOn;
  }

  /**
   * Stores something in every kind of storage. Resolves when the phone has begun to write, but before anything is on
   * the disk.
   */
  async function storeEverywhere() {
    const storing = [
      openStorage('state').setItem('root', 'last'),
      secureStorage.setItem('token', 'last'),
      documents.write('log', 'last'),
    ];
    for (const each of storing) each.catch(() => {}); // the phone ends before it can answer
    await openStorage('state').getItem('other');
  }

  it('waits until a slow disk has finished the last writes', async () => {
    const goOn = await stopDisk();
    await storeEverywhere();
    setTimeout(goOn, 300);
    await phone.stop();
    const contentsOf = async (folder: string) => {
      const files = await readdir(join(phone.folder, folder));
      return Promise.all(files.map((file) => readFile(join(phone.folder, folder, file), 'utf8')));
    };
    for (const folder of ['storage', 'secrets', 'documents'])
      expect([folder, ...(await contentsOf(folder))]).toContain('last');
  });

  it('ends even if the disk never responds', async () => {
    await stopDisk();
    await storeEverywhere();
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    let hasEnded = false;
    void phone.stop().then(() => {
      hasEnded = true;
    });
    await vi.waitFor(() => {
      vi.advanceTimersByTime(5000);
      expect(hasEnded).toBe(true);
    });
  });
});
