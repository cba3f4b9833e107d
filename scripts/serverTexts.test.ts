import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { findTextKeys, textExists } from './testing/textKeys.ts';

// The app shows a text by its key, such as `t('common:note')`. The part before the colon is the section of the text.

it('every text that the app uses exists', () => {
  const usedTexts = findSourceFiles().flatMap((file) =>
    findTextKeys(readFileSync(file, 'utf8')).map((key) => ({ file, key })),
  );

  const missingTexts = usedTexts.filter(({ key }) => !textExists(key));
  expect(missingTexts).toEqual([]);
  // The app uses about 700 texts. If the search finds far fewer, it no longer works.
  expect(new Set(usedTexts.map(({ key }) => key)).size).toBeGreaterThan(500);
});

describe('the search for texts in the source', () => {
  it.each([
    ['a text without a section', { source: "t('Loop')", keys: ['Loop'] }],
    [
      'texts that are chosen first and shown later',
      { source: `const answer = isSure ? 'common:yes' : "common:no";`, keys: ['common:yes', 'common:no'] },
    ],
    [
      'a key with an expression',
      // biome-ignore lint/suspicious/noTemplateCurlyInString: this is how the key stands in the source
      { source: 'const skin = `setting:${theme.id}`;', keys: ['setting:${theme.id}'] },
    ],
  ])('finds %s', (_, { source, keys }) => {
    expect(findTextKeys(source)).toEqual(keys);
  });

  it.each([
    ['a key in a block comment', "/* Unlike 'common:in_comment', */"],
    ['a time, because no section is called "12"', "const time = '12:30';"],
  ])('ignores %s', (_, source) => {
    expect(findTextKeys(source)).toEqual([]);
  });
});

const findSourceFiles = () =>
  readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file))
    .map((file) => join('src', file));
