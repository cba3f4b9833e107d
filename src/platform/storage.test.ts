import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openStorage, secureStorage } from './storage';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app runs in a browser page, and stores its data on a phone.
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
  const foldersOfPhone = await readdir(phone.folder);
  const writes: Promise<void>[] = [];
  for (const name of names)
    for (const key of keys) writes.push(openStorage(name).setItem(key, `${key} in ${name}`));
  await Promise.all(writes);

  await phone.restart();

  for (const name of names)
    for (const key of keys) expect(await openStorage(name).getItem(key)).toBe(`${key} in ${name}`);
  expect(await readdir(phone.folder)).toEqual(foldersOfPhone); // no name has led out of the storage's own folder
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

it('reads and writes while the phone is off happen in order when it is on again', async () => {
  const storage = openStorage('state');
  await storage.setItem('key', 'old');
  await phone.stop();

  const readBeforeWrites = storage.getItem('key');
  const firstWrite = storage.setItem('key', 'first');
  const secondWrite = storage.setItem('key', 'second');
  const readAfterSecondWrite = storage.getItem('key');
  const thirdWrite = storage.setItem('key', 'third');
  await phone.restart();

  expect(await readBeforeWrites).toBe('old');
  expect(await readAfterSecondWrite).toBe('second');
  await Promise.all([firstWrite, secondWrite, thirdWrite]);
  expect(await storage.getItem('key')).toBe('third');
});

it('a secret that is written while the phone is off is stored when it is on again', async () => {
  await phone.stop();

  const write = secureStorage.setItem('token', 'secret');
  await phone.restart();
  await write;

  expect(await secureStorage.getItem('token')).toBe('secret');
});

it('a value is in the file where later versions of the phone look for it', async () => {
  await openStorage('state').setItem('root', 'state');

  const files = await readdir(join(phone.folder, 'storage'));
  expect(files).toContain('state.root.28c28722c7ecd1507cf97ec4c7536be3'); // ends with a hash of `["state","root"]`
});

it('only the user can read the files with secrets', async () => {
  await secureStorage.setItem('token', 'secret');

  const folder = join(phone.folder, 'secrets');
  const [file = ''] = await readdir(folder);
  expect((await stat(folder)).mode & 0o777).toBe(0o700);
  expect((await stat(join(folder, file))).mode & 0o777).toBe(0o600);
});
