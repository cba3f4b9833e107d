import { expect, test } from 'vitest';
import { digitsOfMs, fieldsOfDigits, msOfDigits, pressKey } from './durationDigits';

test.each([
  { ms: 0, digits: '' },
  { ms: undefined, digits: '' },
  { ms: 50, digits: '05' },
  { ms: 1_500, digits: '0150' },
  { ms: 120_000, digits: '020000' },
  { ms: 3_723_450, digits: '01020345' },
  { ms: 3_600_000, digits: '01000000' },
  // The fields have no place for fractions of 10 ms and for whole days, so these are lost.
  { ms: 1_005, digits: '0100', back: 1_000 },
  { ms: 90_061_230, digits: '01010123', back: 3_661_230 },
])('$ms ms become the digits "$digits"', ({ ms, digits, back = ms ?? 0 }) => {
  expect(digitsOfMs(ms)).toBe(digits);
  expect(msOfDigits(digits)).toBe(back);
});

test.each([
  { ms: 90_000, digits: '9000' },
  { ms: 99_990, digits: '9999' },
  { ms: 50, digits: '05' },
  { ms: 120_000, digits: '020000' },
])('without minutes, $ms ms become the digits "$digits"', ({ ms, digits }) => {
  expect(digitsOfMs(ms, false)).toBe(digits);
  expect(msOfDigits(digits)).toBe(ms);
});

test('typed values above 59 are kept, such as 99 minutes', () => {
  expect(fieldsOfDigits('12990599')).toEqual([12, 99, 5, 99]);
  expect(msOfDigits('990000')).toBe(99 * 60_000);
  expect(msOfDigits('9999')).toBe(99_990);
});

test.each([
  { keys: ['1', '5', '0', '0'], max: 8, digits: '1500' },
  { keys: ['0', '00', '7'], max: 8, digits: '7' },
  { keys: ['1', '2', '3', '00'], max: 4, digits: '1230' },
  { keys: ['1', '2', '3', '4', '5'], max: 4, digits: '1234' },
  { keys: ['1', 'backspace', 'backspace'], max: 4, digits: '' },
])('the keys $keys enter "$digits"', ({ keys, max, digits }) => {
  expect(keys.reduce((typed, key) => pressKey(typed, key, max), '')).toBe(digits);
});
