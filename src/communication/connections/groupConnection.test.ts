/*
 * Checks how the connections of a group's members are summed up into one status, and when a group
 * counts as connected at home. The first table uses cloud connections only, so that it covers the
 * status alone; the second part varies the type.
 */
import { describe, expect, it } from 'vitest';
import { summariseGroup } from './groupConnection';

const connected = { type: 'cloud', status: 'connected' } as const;
const connecting = { type: 'cloud', status: 'connecting' } as const;
const offline = { type: 'cloud', status: 'offline' } as const;
const unreachable = { type: 'cloud', status: 'unreachable' } as const;
/** A member whose connection isn't known yet. */
const unknown = undefined;

// Several cases fit more than one rule, so they also fix the order of the rules: connecting wins
// over offline and unknown, and a warning wins over unknown. An unknown member otherwise leaves
// the status open, because it could still turn out either way.
describe('a group is', () => {
  it.each([
    ['connecting if one member is', { members: [connecting, offline, unknown], status: 'connecting' }],
    ['connected if all members are', { members: [connected, connected], status: 'connected' }],
    ['connected if it has no members', { members: [], status: 'connected' }],
    [
      'connected with a warning if one member is connected, and another one offline',
      { members: [connected, offline], status: 'connected_with_warning' },
    ],
    [
      'connected with a warning if one member is connected, and another one unreachable, even if a third is unknown',
      { members: [connected, unreachable, unknown], status: 'connected_with_warning' },
    ],
    ['offline if all members are', { members: [offline, offline], status: 'offline' }],
    [
      'unreachable if one member is, and all others are offline',
      { members: [offline, unreachable], status: 'unreachable' },
    ],
    [
      'unknown if one member is, and all others are connected',
      { members: [connected, unknown], status: undefined },
    ],
    [
      'unknown if one member is, and all others are offline',
      { members: [offline, unknown], status: undefined },
    ],
  ])('%s', (_, { members, status }) => {
    // No member here is of type local, so the second value is false in every case.
    expect(summariseGroup(members)).toEqual({ connectionStatus: status, hasLocalConnected: false });
  });
});

describe('a group has a device that is connected at home', () => {
  it('if a member at home is connected', () => {
    const group = [offline, { type: 'local', status: 'connected' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(true);
  });

  it('but not if the member at home is offline', () => {
    // One member is connected and another is at home, but the same member has to be both.
    const group = [connected, { type: 'local', status: 'offline' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(false);
  });
});
