import { expect, it } from 'vitest';
import { compare, type VersionOperator } from './versions';

it.each<[string | undefined, VersionOperator, string | undefined, boolean]>([
  ['V1.1.1.676', '>=', 'v1.1.1.104', true],
  ['V1.1.1.676', '<', 'V1.1.1.1305', true],
  ['V1.2.0.0', '<', 'V1.1.9.9', false],
  ['V1.1.1.103', '<', 'V1.1.1.103', false],
  ['V1.1.1.103', '>', 'V1.1.1.103', false],
  ['V1.1.1.103', '<=', 'V1.1.1.103', true],
  ['V1.1.1.103', '=', 'V1.1.1.103', true],
  ['V1.1.1.104', '=', 'V1.1.1.103', false],
  ['V1.1.1', '>=', 'V1.1.1.104', true],
  ['V1.beta.2', '>', 'V1.7.1', true],
  [undefined, '>=', 'V0.0.0.0', false],
  ['', '>=', 'V0.0.0.0', false],
  ['V1.1.1.1', '>=', undefined, false],
])('%s %s %s is %s', (first, operator, second, expected) => {
  expect(compare(first, second, operator)).toBe(expected);
});
