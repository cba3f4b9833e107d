import { describe, expect, it } from 'vitest';
import { digitsOfMs, fieldsOfDigits, msOfDigits, pressKey } from './durationDigits';

// The app shows durations as up to eight digits: two each for hours, minutes, seconds and hundredths of a second.

describe('a duration', () => {
  it.each([
    ['0 s', { ms: 0, digits: '' }],
    ['0.05 s', { ms: 50, digits: '05' }],
    ['1.5 s', { ms: 1_500, digits: '0150' }],
    ['2 min', { ms: 120_000, digits: '020000' }],
    ['1 h', { ms: 3_600_000, digits: '01000000' }],
    ['1 h 2 min 3.45 s', { ms: 3_723_450, digits: '01020345' }],
  ])('of %s is converted to digits and back', (_, { ms, digits }) => {
    expect(digitsOfMs(ms)).toBe(digits);
    expect(msOfDigits(digits)).toBe(ms);
  });

  it.each([
    ['that is missing has no digits', { ms: undefined, digits: '' }],
    ['of 1.005 s loses the thousandths, which have no digits', { ms: 1_005, digits: '0100' }],
    ['of 25 h loses the day, which has no digits', { ms: 25 * 3_600_000, digits: '01000000' }],
  ])('%s', (_, { ms, digits }) => {
    expect(digitsOfMs(ms)).toBe(digits);
  });
});

// Some fields have no minutes.
describe('in a field for seconds', () => {
  it.each([
    ['0.05 s', { ms: 50, digits: '05' }],
    ['90 s', { ms: 90_000, digits: '9000' }],
    ['99.99 s', { ms: 99_990, digits: '9999' }],
  ])('%s has only digits for seconds and hundredths', (_, { ms, digits }) => {
    expect(digitsOfMs(ms, { hasMinutes: false })).toBe(digits);
    expect(msOfDigits(digits)).toBe(ms);
  });

  it('a longer duration still has digits for minutes, so that it isn’t cut off', () => {
    const twoMinutes = 120_000;
    expect(digitsOfMs(twoMinutes, { hasMinutes: false })).toBe('020000');
  });
});

describe('typed digits', () => {
  it('for 99 minutes are converted to 99 minutes, not cut off at 59', () => {
    expect(msOfDigits('990000')).toBe(99 * 60_000);
  });

  it('for 99 minutes stay in the field for minutes, and don’t change the hours', () => {
    // 1 hour, 99 minutes, 3 seconds and 4 hundredths
    expect(fieldsOfDigits('01990304')).toEqual([1, 99, 3, 4]);
  });

  const LIMIT = 4;
  it.each([
    ['are added at the end', { typed: '150', key: '0', digits: '1500' }],
    ['ignore a zero at the beginning', { typed: '', key: '0', digits: '' }],
    ['ignore two zeros at the beginning', { typed: '', key: '00', digits: '' }],
    ['are removed from the end', { typed: '12', key: 'backspace', digits: '1' }],
    ['can be removed even if there are none', { typed: '', key: 'backspace', digits: '' }],
    ['are ignored if four digits are the limit', { typed: '1234', key: '5', digits: '1234' }],
    ['are cut off at the limit', { typed: '123', key: '00', digits: '1230' }],
  ])('%s', (_, { typed, key, digits }) => {
    expect(pressKey(typed, key, LIMIT)).toBe(digits);
  });
});
