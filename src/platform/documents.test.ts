import { mkdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { documents } from './documents';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

it('changes to a file are carried out in the order of the calls', async () => {
  const entries = Array.from({ length: 20 }, (_, index) => `entry ${index}\n`); // a few could be in order by chance
  void documents.write('logs/today.txt', 'start\n');
  for (const entry of entries) void documents.append('logs/today.txt', entry);
  void documents.rename('logs/today.txt', 'old/yesterday.txt');

  expect(await documents.readText('old/yesterday.txt')).toBe(`start\n${entries.join('')}`);
  expect(await documents.exists('logs/today.txt')).toBe(false);
});

it('a deleted file is gone', async () => {
  await documents.write('log.txt', 'one');

  await documents.delete('log.txt');

  expect(await documents.exists('log.txt')).toBe(false);
  await expect(documents.read('log.txt')).rejects.toThrow('ENOENT');
});

describe('outside the documents folder', () => {
  const privateFile = () => join(phone.folder, 'elsewhere', 'x');

  beforeEach(async () => {
    await mkdir(join(phone.folder, 'elsewhere'));
    await writeFile(privateFile(), 'private');
    await symlink(join(phone.folder, 'elsewhere'), join(phone.folder, 'documents', 'link'));
    await documents.write('own-file', 'own text');
  });

  it.each([
    '',
    '.',
    '..',
    '../storage',
    'a/../../x',
    '/etc/passwd',
    'link/x',
    'link',
    // These don't lead outside, but no correct path looks like them.
    'a\\..\\b',
    'a//b',
    'nul\0',
  ])('nothing can be read or changed: %j', async (path) => {
    const refusal = 'documents folder';
    await expect(documents.read(path)).rejects.toThrow(refusal);
    await expect(documents.write(path, 'x')).rejects.toThrow(refusal);
    await expect(documents.append(path, 'x')).rejects.toThrow(refusal);
    await expect(documents.delete(path)).rejects.toThrow(refusal);
    await expect(documents.rename('own-file', path)).rejects.toThrow(refusal);
    await expect(documents.exists(path)).rejects.toThrow(refusal);
    expect(await readFile(privateFile(), 'utf8')).toBe('private');
  });
});
