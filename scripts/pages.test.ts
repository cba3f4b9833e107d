import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';

it.each(['README.md', 'docs/changing.md', 'docs/devices.md'])('%s links only to existing files', (page) => {
  const links = [...readFileSync(page, 'utf8').matchAll(/\]\((?!https?:)([^)#]+)/g)].map(([, link]) => link!);

  expect(links.length).toBeGreaterThan(0);
  const broken = links.filter((link) => !existsSync(join(dirname(page), link)));
  expect(broken).toEqual([]);
});

it('the README mentions every script', () => {
  const { scripts } = JSON.parse(readFileSync('package.json', 'utf8')) as { scripts: Record<string, string> };
  const readme = readFileSync('README.md', 'utf8');
  delete scripts.prepare; // runs automatically after `npm install`

  const missing = Object.keys(scripts).filter((name) => !new RegExp(`npm (run )?${name}\\b`).test(readme));

  expect(missing).toEqual([]);
});
