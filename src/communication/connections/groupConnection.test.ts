import { expect, it } from 'vitest';
import type { Connection } from './connection';
import { summariseGroup } from './groupConnection';

type Member = Pick<Connection, 'status' | 'type'> | undefined;
const [connected, connecting, offline, unreachable] = (
  ['connected', 'connecting', 'offline', 'unreachable'] as const
).map((status): Member => ({ type: 'cloud', status }));

it.each<[string | undefined, Member[]]>([
  ['connected', []],
  ['connected', [connected, connected]],
  ['connecting', [connecting, offline, undefined]],
  ['connected_with_warning', [connected, offline]],
  ['connected_with_warning', [connected, unreachable, undefined]],
  ['offline', [offline, offline]],
  ['unreachable', [unreachable]],
  ['unreachable', [offline, unreachable]],
  [undefined, [undefined]],
  [undefined, [connected, undefined]],
  [undefined, [offline, undefined]],
])('summarises a group as %s', (status, members) => {
  expect(summariseGroup(members)).toEqual({ connectionStatus: status, hasLocalConnected: false });
});

it('detects whether a member is connected at home', () => {
  const atHome = (status: Connection['status']): Member => ({ type: 'local', status });
  expect(summariseGroup([connected, atHome('offline')]).hasLocalConnected).toBe(false);
  expect(summariseGroup([offline, atHome('connected')]).hasLocalConnected).toBe(true);
});
