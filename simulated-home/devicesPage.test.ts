import { execFile } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { startHome } from './startHome.ts';
import { testSubnet } from './testing/testSubnet.ts';

const page = readFileSync('docs/devices.md', 'utf8');
const [callBack, ...requests] = [...page.matchAll(/```js\n([\s\S]*?)```/g)].map(([, script]) => script!);

test('the scripts of the page about devices switch the lamps that they say', {
  timeout: 20_000,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-'));
  const subnet = testSubnet();
  const [cloudAddress, controlAddress] = [`${subnet}.200:3000`, `${subnet}.200:0`];
  const home = await startHome({ folder, deviceSubnet: subnet, cloudAddress, controlAddress });
  try {
    const { email, password } = home.cloud.demoAccount;
    const answers: unknown[] = [];
    // All but the first go on where the one before them ends.
    for (const script of [callBack!, requests.join('')]) {
      const file = join(folder, 'script.mjs');
      writeFileSync(file, script);
      const given = [file, `http://${cloudAddress}`, email, password, `${subnet}.201`];
      const { stdout } = await promisify(execFile)(process.execPath, given, { timeout: 8000 });
      answers.push(
        ...stdout
          .trim()
          .split('\n')
          .map((line) => JSON.parse(line)),
      );
    }
    expect(answers).toMatchObject([
      { type: 'status', status: 'on', brightness: { percentage: 40 } },
      { type: 'status', status: 'on', color: { red: 0, green: 255, blue: 0 } },
      { type: 'success' },
      { type: 'success' },
      { type: 'status', external: { mode: 'EXT_UDP' } },
    ]);
    await expect.poll(() => home.device('Sofa lamp').musicColor).toBe('#ff8000');
    expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on' });
  } finally {
    await home.close();
    rmSync(folder, { recursive: true });
  }
});
