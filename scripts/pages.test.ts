/*
 * Checks the documentation against the repository: links must lead to files that exist, and the
 * README must name the npm scripts. All paths are relative to the working directory, so the tests
 * have to run from the folder that contains `package.json`.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';

const pages = readdirSync('docs')
  .filter((file) => file.endsWith('.md'))
  .map((file) => `docs/${file}`);

it('the README and the pages in docs link only to existing files', () => {
  const links = ['README.md', ...pages].flatMap((page) =>
    findLinkedFiles(readFileSync(page, 'utf8')).map((file) => ({ page, file })),
  );

  // Proves that the search finds links at all. Without this, a broken pattern would return an
  // empty list and the next check would pass.
  expect(links).toContainEqual({ page: 'README.md', file: 'docs/changing.md' });
  // Links are relative to the page that contains them.
  expect(links.filter(({ page, file }) => !existsSync(join(dirname(page), file)))).toEqual([]);
});

it('the README mentions every script', () => {
  const { scripts } = JSON.parse(readFileSync('package.json', 'utf8')) as { scripts: Record<string, string> };
  const readme = readFileSync('README.md', 'utf8');
  delete scripts.prepare; // runs automatically after `npm install`

  // "npm run test:watch" doesn't mention the script "test".
  const isMentioned = (name: string) => new RegExp(`npm (run )?${name}(?![\\w:-])`).test(readme);
  const missing = Object.keys(scripts).filter((name) => !isMentioned(name));

  expect(missing).toEqual([]);
});

/** Returns "docs/devices.md" for a link such as "[a page](docs/devices.md#a-section)". Leaves out other websites. */
const findLinkedFiles = (markdown: string) =>
  [...markdown.matchAll(/\]\((?!https?:)([^)#]+)/g)].map(([, file]) => file!);
