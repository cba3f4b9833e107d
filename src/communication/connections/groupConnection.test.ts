import { describe, expect, it } from 'vitest';
import { summariseGroup } from './groupConnection';

const connected = { type: 'cloud', status: 'connected' } as const;
const connecting = { type: 'cloud', status: 'connecting' } as const;
const offline = { type: 'cloud', status: 'offline' } as const;
const unreachable = { type: 'cloud', status: 'unreachable' } as const;
/** A member whose connection isn't known yet. */
const unknown = undefined;

describe('the status of a group is', () => {
  it.each([
    ['connecting', 'one member is connecting', [connecting, offline, unknown]],
    ['connected', 'all members are connected', [connected, connected]],
    ['connected', 'it has no members', []],
    ['connected_with_warning', 'one member is connected, and another one offline', [connected, offline]],
    [
      'connected_with_warning',
      'one member is connected, and another one unreachable, even if a third is unknown',
      [connected, unreachable, unknown],
    ],
    ['offline', 'all members are offline', [offline, offline]],
    ['unreachable', 'its only member is unreachable', [unreachable]],
    ['unreachable', 'one member is unreachable, and all others are offline', [offline, unreachable]],
  ])('"%s" if %s', (status, _, members) => {
    expect(summariseGroup(members)).toEqual({ connectionStatus: status, hasLocalConnected: false });
  });

  it.each([
    ['its only member is unknown', [unknown]],
    ['one member is unknown, and all others are connected', [connected, unknown]],
    ['one member is unknown, and all others are offline', [offline, unknown]],
  ])('undefined if %s', (_, members) => {
    expect(summariseGroup(members)).toEqual({ connectionStatus: undefined, hasLocalConnected: false });
  });
});

describe('a group has a device that is connected at home', () => {
  it('if a member at home is connected', () => {
    const group = [offline, { type: 'local', status: 'connected' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(true);
  });

  it('but not if the member at home is offline', () => {
    const group = [connected, { type: 'local', status: 'offline' } as const];
    expect(summariseGroup(group).hasLocalConnected).toBe(false);
  });
});
