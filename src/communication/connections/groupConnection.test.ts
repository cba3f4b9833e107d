import { describe, expect, it } from 'vitest';
import { summariseGroup } from './groupConnection';

const connected = { type: 'cloud', status: 'connected' } as const;
const connecting = { type: 'cloud', status: 'connecting' } as const;
const offline = { type: 'cloud', status: 'offline' } as const;
const unreachable = { type: 'cloud', status: 'unreachable' } as const;
/** A member whose connection isn't known yet. */
const unknown = undefined;

it.each([
  ['no members', { members: [], status: 'connected' }],
  ['only connected members', { members: [connected, connected], status: 'connected' }],
  ['a connecting member', { members: [connecting, offline, unknown], status: 'connecting' }],
  ['connected and offline members', { members: [connected, offline], status: 'connected_with_warning' }],
  [
    'connected, unreachable and unknown members',
    { members: [connected, unreachable, unknown], status: 'connected_with_warning' },
  ],
  ['only offline members', { members: [offline, offline], status: 'offline' }],
  ['only an unreachable member', { members: [unreachable], status: 'unreachable' }],
  ['offline and unreachable members', { members: [offline, unreachable], status: 'unreachable' }],
  ['only an unknown member', { members: [unknown], status: undefined }],
  ['connected and unknown members', { members: [connected, unknown], status: undefined }],
  ['offline and unknown members', { members: [offline, unknown], status: undefined }],
])('summarises the status of a group with %s', (_, { members, status }) => {
  expect(summariseGroup(members)).toEqual({ connectionStatus: status, hasLocalConnected: false });
});

describe('a group has a member that is connected at home', () => {
  it('if that member is at home and connected', () => {
    const group = [offline, { type: 'local', status: 'connected' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(true);
  });

  it('but not if the member at home is offline', () => {
    const group = [connected, { type: 'local', status: 'offline' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(false);
  });
});
