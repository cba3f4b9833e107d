import { describe, expect, it } from 'vitest';
import { digitsOfMs, fieldsOfDigits, msOfDigits, pressKey } from './durationDigits';

// A duration is typed as up to eight digits: two each for hours, minutes, seconds and hundredths of a second.

describe('a duration', () => {
  it.each([
    { ms: 0, digits: '' },
    { ms: 50, digits: '05' },
    { ms: 1_500, digits: '0150' },
    { ms: 120_000, digits: '020000' },
    { ms: 3_600_000, digits: '01000000' },
    { ms: 3_723_450, digits: '01020345' }, // 1 h 2 min 3.45 s
  ])('of $ms ms is shown as the digits "$digits", and read back', ({ ms, digits }) => {
    expect(digitsOfMs(ms)).toBe(digits);
    expect(msOfDigits(digits)).toBe(ms);
  });

  it('that is missing is shown without digits', () => {
    expect(digitsOfMs(undefined)).toBe('');
  });

  it('loses milliseconds below a hundredth of a second', () => {
    expect(digitsOfMs(1_005)).toBe('0100');
  });

  it('loses whole days, for which there are no digits', () => {
    const dayAndMore = 90_061_230; // a day, an hour, a minute and 1.23 seconds
    expect(digitsOfMs(dayAndMore)).toBe('01010123');
  });

  it.each([
    { ms: 50, digits: '05' },
    { ms: 90_000, digits: '9000' }, // 90 seconds, not 1 minute and 30 seconds
    { ms: 99_990, digits: '9999' }, // 99.99 seconds
    { ms: 120_000, digits: '020000' }, // 2 minutes, which are too long for this field
  ])('of $ms ms is "$digits" in a field for seconds, which goes up to 99 seconds', ({ ms, digits }) => {
    expect(digitsOfMs(ms, { hasMinutes: false })).toBe(digits);
    expect(msOfDigits(digits)).toBe(ms);
  });
});

describe('typed digits', () => {
  it('keep values above 59, such as 99 minutes', () => {
    const [hours, minutes, seconds, hundredths] = fieldsOfDigits('12990599');
    expect({ hours, minutes, seconds, hundredths }).toEqual({
      hours: 12,
      minutes: 99,
      seconds: 5,
      hundredths: 99,
    });
  });

  it('above 59 count in full', () => {
    expect(msOfDigits('990000')).toBe(99 * 60_000); // 99 minutes
    expect(msOfDigits('9999')).toBe(99_990); // 99.99 seconds
  });

  it.each([
    ['are added at the end', { typed: '150', key: '0', digits: '1500' }],
    ['ignore a zero at the beginning', { typed: '', key: '0', digits: '' }],
    ['ignore two zeros at the beginning', { typed: '', key: '00', digits: '' }],
    ['are removed from the end', { typed: '12', key: 'backspace', digits: '1' }],
    ['can be removed even if there are none', { typed: '', key: 'backspace', digits: '' }],
    ['are ignored if there is no place left', { typed: '1234', key: '5', digits: '1234' }],
    ['are cut off if there is only one place left', { typed: '123', key: '00', digits: '1230' }],
  ])('%s', (_, { typed, key, digits }) => {
    const places = 4;
    expect(pressKey(typed, key, places)).toBe(digits);
  });
});
