import { describe, expect, it } from 'vitest';
import { compare } from './versions';

/** Devices report the versions of their firmware in this form: "V1.1.1.104". */
describe('a comparison of versions', () => {
  it('compares whole numbers, so that 676 is older than 1305', () => {
    expect(compare('V1.1.1.676', 'V1.1.1.1305', '<')).toBe(true);
    expect(compare('V1.1.1.676', 'v1.1.1.104', '>=')).toBe(true);
  });

  it('is decided by the first number that differs', () => {
    expect(compare('V1.2.0.0', 'V1.1.9.9', '<')).toBe(false);
    expect(compare('V1.2.0.0', 'V1.1.9.9', '>')).toBe(true);
  });

  it('finds that a version is equal to itself', () => {
    expect(compare('V1.1.1.103', 'V1.1.1.103', '=')).toBe(true);
    expect(compare('V1.1.1.103', 'V1.1.1.103', '<=')).toBe(true);
    expect(compare('V1.1.1.103', 'V1.1.1.103', '<')).toBe(false);
    expect(compare('V1.1.1.103', 'V1.1.1.103', '>')).toBe(false);
  });

  it('finds that different versions aren’t equal', () => {
    expect(compare('V1.1.1.104', 'V1.1.1.103', '=')).toBe(false);
  });

  it('skips numbers that one of the versions lacks', () => {
    expect(compare('V1.1.1', 'V1.1.1.104', '>=')).toBe(true); // equal up to the third number
    expect(compare('V1.beta.2', 'V1.7.1', '>')).toBe(true); // 2 is more than 1
  });

  it('is never true if a version is missing', () => {
    expect(compare(undefined, 'V0.0.0.0', '>=')).toBe(false);
    expect(compare('', 'V0.0.0.0', '>=')).toBe(false);
    expect(compare('V1.1.1.1', undefined, '>=')).toBe(false);
  });
});
