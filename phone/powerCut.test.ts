import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { openIncoming } from './durableFiles.ts';
import { openKeyValueFiles } from './keyValueFiles.ts';

/** A program that writes values in an endless loop, and prints the number of each one that is safely stored. */
const WRITER = `
  import { openIncoming } from ${JSON.stringify(new URL('./durableFiles.ts', import.meta.url).href)};
  import { openKeyValueFiles } from ${JSON.stringify(new URL('./keyValueFiles.ts', import.meta.url).href)};
  const folder = process.argv[1];
  const files = await openKeyValueFiles(folder + '/storage', await openIncoming(folder + '/incoming'));
  for (let i = 1; ; i++) {
    await files.set('state', 'root', Buffer.from(String(i % 10).repeat(500_000) + ' ' + i));
    console.log(i);
  }
`;

it('keeps a complete value, no older than the last confirmed one, when the phone is killed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'power-cut-'));
  try {
    for (const delay of [7, 23]) {
      const writer = spawn(
        process.execPath,
        ['--import', 'tsx', '--input-type=module', '-e', WRITER, folder],
        {
          stdio: ['ignore', 'pipe', 'inherit'],
        },
      );
      let confirmed = 0;
      writer.stdout.on('data', (lines) => {
        confirmed = Number(String(lines).trim().split('\n').at(-1));
      });
      await once(writer.stdout, 'data');
      await new Promise((resolve) => setTimeout(resolve, delay));
      writer.kill('SIGKILL');
      await once(writer, 'close');

      const incoming = await openIncoming(join(folder, 'incoming'));
      const files = await openKeyValueFiles(join(folder, 'storage'), incoming);
      const [content = '', count] = String(await files.get('state', 'root')).split(' ');
      expect(Number(count)).toBeGreaterThanOrEqual(confirmed);
      expect(content === String(Number(count) % 10).repeat(500_000)).toBe(true);
      expect(await readdir(join(folder, 'incoming'))).toEqual([]);
    }
  } finally {
    await rm(folder, { recursive: true });
  }
});
