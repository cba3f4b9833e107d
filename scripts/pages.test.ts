import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';

it.each(['README.md', 'docs/changing.md', 'docs/devices.md'])('%s links only to existing files', (page) => {
  const files = findLinkedFiles(readFileSync(page, 'utf8'));

  expect(files.length).toBeGreaterThan(0);
  const missing = files.filter((file) => !existsSync(join(dirname(page), file)));
  expect(missing).toEqual([]);
});

it('the README mentions every script', () => {
  const { scripts } = JSON.parse(readFileSync('package.json', 'utf8')) as { scripts: Record<string, string> };
  const readme = readFileSync('README.md', 'utf8');
  delete scripts.prepare; // runs automatically after `npm install`

  const missing = Object.keys(scripts).filter((name) => !new RegExp(`npm (run )?${name}\\b`).test(readme));

  expect(missing).toEqual([]);
});

/** Returns "docs/devices.md" for a link such as "[a page](docs/devices.md#a-section)". Leaves out other websites. */
const findLinkedFiles = (markdown: string) =>
  [...markdown.matchAll(/\]\((?!https?:)([^)#]+)/g)].map(([, file]) => file!);
