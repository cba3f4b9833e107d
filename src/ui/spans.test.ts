import { expect, test } from 'vitest';
import { parseSpans } from './spans';

const plain = (text: string) => ({ text, marked: false });
const marked = (text: string) => ({ text, marked: true });

test.each([
  ['no marker', [plain('no marker')]],
  ['one *two* three', [plain('one '), marked('two'), plain(' three')]],
  ['never *closed', [plain('never '), marked('closed')]],
  ['a**b', [plain('a'), marked(''), plain('b')]],
  [
    'see *<link:https://a.example/?q=1/>the help<link>*',
    [plain('see '), { ...marked('the help'), link: 'https://a.example/?q=1' }, plain('')],
  ],
  // Only the first link of a piece is kept. The rest of the piece is dropped.
  ['*before <link:x/>one<link> <link:y/>two<link>*', [plain(''), { ...marked('one'), link: 'x' }, plain('')]],
  ['<link:x/>one<link>', [{ ...plain('one'), link: 'x' }]],
])('splits "%s"', (data, spans) => {
  expect(parseSpans(data, '*')).toEqual(spans);
});
