import { expect, it } from 'vitest';
import { compare, type VersionOperator } from './versions';

// Devices report the versions of their firmware in this form: "V1.1.1.104".

it.each<[string, VersionOperator, string]>([
  ['V1.1.1.676', '<', 'V1.1.1.1305'], // compared as whole numbers
  ['V1.1.1.676', '>=', 'v1.1.1.104'],
  ['V1.2.0.0', '>', 'V1.1.9.9'], // the first number that differs decides
  ['V1.1.1.103', '=', 'V1.1.1.103'],
  ['V1.1.1.103', '<=', 'V1.1.1.103'],
  // Numbers that one of the versions lacks are skipped.
  ['V1.1.1', '>=', 'V1.1.1.104'],
  ['V1.beta.2', '>', 'V1.7.1'],
])('%s %s %s is true', (first, operator, second) => {
  expect(compare(first, second, operator)).toBe(true);
});

it.each<[string | undefined, VersionOperator, string | undefined]>([
  ['V1.2.0.0', '<', 'V1.1.9.9'],
  ['V1.1.1.103', '<', 'V1.1.1.103'],
  ['V1.1.1.103', '>', 'V1.1.1.103'],
  ['V1.1.1.104', '=', 'V1.1.1.103'],
  // No comparison with a missing version is true.
  [undefined, '>=', 'V0.0.0.0'],
  ['', '>=', 'V0.0.0.0'],
  ['V1.1.1.1', '>=', undefined],
])('%s %s %s is false', (first, operator, second) => {
  expect(compare(first, second, operator)).toBe(false);
});
