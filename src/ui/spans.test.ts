/*
 * Checks how `parseSpans` splits a text at asterisks and picks out links, with one row of the
 * table for each case.
 */
import { expect, test } from 'vitest';
import { parseSpans } from './spans';

// Texts can contain highlighted parts between asterisks, and links such as "<link:https://a.example/>text<link>".

const plain = (text: string) => ({ text, marked: false });
const highlighted = (text: string) => ({ text, marked: true });

// Pieces alternate between plain and highlighted, starting with a plain one. So "a**b" gives "a",
// "" and "b", of which the second is highlighted, and a text that ends with a closing asterisk
// gets an empty plain span at its end.
test.each([
  ['a text without asterisks stays whole', { text: 'no marker', spans: [plain('no marker')] }],
  [
    'a part between asterisks is highlighted',
    { text: 'one *two* three', spans: [plain('one '), highlighted('two'), plain(' three')] },
  ],
  [
    'a part that never ends is highlighted up to the end',
    { text: 'never *closed', spans: [plain('never '), highlighted('closed')] },
  ],
  [
    'a part between two adjacent asterisks is empty',
    { text: 'a**b', spans: [plain('a'), highlighted(''), plain('b')] },
  ],
  [
    'a link has its text and its address',
    { text: '<link:x/>one<link>', spans: [{ ...plain('one'), link: 'x' }] },
  ],
  [
    'a link can be highlighted',
    {
      text: 'see *<link:https://a.example/?q=1/>the help<link>*',
      spans: [plain('see '), { ...highlighted('the help'), link: 'https://a.example/?q=1' }, plain('')],
    },
  ],
  [
    'next to a link, everything else in the same part is dropped',
    {
      text: '*before <link:x/>one<link> <link:y/>two<link>*',
      spans: [plain(''), { ...highlighted('one'), link: 'x' }, plain('')],
    },
  ],
])('%s', (_, { text, spans }) => {
  // The first entry of a row is only its title, which `%s` prints.
  expect(parseSpans(text, '*')).toEqual(spans);
});
