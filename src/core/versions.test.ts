import { expect, it } from 'vitest';
import { compare, type VersionOperator } from './versions';

// Devices report the versions of their firmware in this form: "V1.1.1.104".

interface Comparison {
  first: string | undefined;
  is: VersionOperator;
  second: string | undefined;
  result: boolean;
}

it.each<[string, Comparison]>([
  ['numbers are compared as a whole', { first: 'V1.1.1.676', is: '<', second: 'V1.1.1.1305', result: true }],
  ['the first number that differs decides', { first: 'V1.2.0.0', is: '>', second: 'V1.1.9.9', result: true }],
  ['later numbers don’t matter', { first: 'V1.2.0.0', is: '<', second: 'V1.1.9.9', result: false }],
  ['capitals make no difference', { first: 'V2.0.0.0', is: '>=', second: 'v1.9.9.9', result: true }],
  ['"=" includes the same version', { first: 'V1.1.1.103', is: '=', second: 'V1.1.1.103', result: true }],
  ['"=" excludes other versions', { first: 'V1.1.1.104', is: '=', second: 'V1.1.1.103', result: false }],
  ['"<=" includes the same version', { first: 'V1.1.1.103', is: '<=', second: 'V1.1.1.103', result: true }],
  ['"<" excludes the same version', { first: 'V1.1.1.103', is: '<', second: 'V1.1.1.103', result: false }],
  ['">" excludes the same version', { first: 'V1.1.1.103', is: '>', second: 'V1.1.1.103', result: false }],
  ['a missing number is skipped', { first: 'V1.1.1', is: '>=', second: 'V1.1.1.104', result: true }],
  ['a part that isn’t a number is skipped', { first: 'V1.beta.2', is: '>', second: 'V1.7.1', result: true }],
  ['a missing version can’t be compared', { first: undefined, is: '>=', second: 'V0.0.0.0', result: false }],
  ['an empty version can’t be compared', { first: '', is: '>=', second: 'V0.0.0.0', result: false }],
  [
    'nothing can be compared with a missing version',
    { first: 'V1.1.1.1', is: '>=', second: undefined, result: false },
  ],
])('%s', (_, { first, is, second, result }) => {
  expect(compare(first, second, is), `${first} ${is} ${second}`).toBe(result);
});
