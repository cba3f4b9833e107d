import { expect, it } from 'vitest';
import { compare, type VersionOperator } from './versions';

// Devices report the versions of their firmware in this form: "V1.1.1.104".

it.each<[string, string, VersionOperator, string]>([
  ['numbers are compared as a whole', 'V1.1.1.676', '<', 'V1.1.1.1305'],
  ['the first number that differs decides', 'V1.2.0.0', '>', 'V1.1.9.9'],
  ['capitals make no difference', 'V2.0.0.0', '>=', 'v1.9.9.9'],
  ['a version is equal to itself', 'V1.1.1.103', '=', 'V1.1.1.103'],
  ['"<=" includes the same version', 'V1.1.1.103', '<=', 'V1.1.1.103'],
  ['a number that one version lacks is skipped', 'V1.1.1', '>=', 'V1.1.1.104'],
  ['a part that isn’t a number is skipped', 'V1.beta.2', '>', 'V1.7.1'],
])('%s, so %j %s %j is true', (_, first, operator, second) => {
  expect(compare(first, second, operator)).toBe(true);
});

it.each<[string, string | undefined, VersionOperator, string | undefined]>([
  ['a version isn’t older because a later number is lower', 'V1.2.0.0', '<', 'V1.1.9.9'],
  ['"<" excludes the same version', 'V1.1.1.103', '<', 'V1.1.1.103'],
  ['">" excludes the same version', 'V1.1.1.103', '>', 'V1.1.1.103'],
  ['"=" excludes other versions', 'V1.1.1.104', '=', 'V1.1.1.103'],
  ['a missing version can’t be compared', undefined, '>=', 'V0.0.0.0'],
  ['an empty version can’t be compared', '', '>=', 'V0.0.0.0'],
  ['a version can’t be compared with a missing one', 'V1.1.1.1', '>=', undefined],
])('%s, so %j %s %j is false', (_, first, operator, second) => {
  expect(compare(first, second, operator)).toBe(false);
});
