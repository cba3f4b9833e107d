import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

test.each(['README.md', 'docs/changing.md', 'docs/devices.md'])('%s links only to existing files', (page) => {
  const links = [...readFileSync(page, 'utf8').matchAll(/\]\((?!https?:)([^)#]+)/g)].map(([, link]) => link!);
  expect(links.length).toBeGreaterThan(0);
  expect(links.filter((link) => !existsSync(join(dirname(page), link)))).toEqual([]);
});

test('the README mentions every script', () => {
  const { scripts } = JSON.parse(readFileSync('package.json', 'utf8'));
  const readme = readFileSync('README.md', 'utf8');
  const { prepare: _byInstalling, ...ownScripts } = scripts;
  const isNamed = (name: string) => new RegExp(`npm (run )?${name}\\b`).test(readme);
  expect(Object.keys(ownScripts).filter((name) => !isNamed(name))).toEqual([]);
});
