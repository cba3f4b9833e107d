/*
 * Checks which members a group command goes to if all of them are connected through the cloud.
 * Each test draws the hook for the same group and compares the returned outcomes with the messages
 * that were sent.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useCommandGroupState } from './useCommandGroupState';

describe('a command for a group whose lamps can only be reached through the cloud', () => {
  let home: TestControls;
  beforeEach(() => {
    home = openTestControls();
    home.addDevice('left', {});
    home.addDevice('right', {});
    home.addGroup('both', ['left', 'right']);
    home.setConnection('left', { type: 'cloud' });
    home.setConnection('right', { type: 'cloud' });
  });

  it('is not sent by default', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));

    const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

    // The promise resolves to an empty list instead of rejecting, so that is how a caller learns
    // that nothing was sent.
    expect(outcomes).toEqual([]);
    expect(home.takeSent()).toEqual([]);
  });

  it('is sent if the caller allows the cloud', async () => {
    // Replaces the hook's default of true and so turns off the filter by connection type, which
    // keeps both lamps as targets.
    const isLocalOnly = false;
    const group = drawHook(home, () => useCommandGroupState('both', isLocalOnly));

    const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

    expect(outcomes).toEqual([
      { deviceId: 'left', status: 'success' },
      { deviceId: 'right', status: 'success' },
    ]);
    expect(home.takeSent()).toMatchObject([
      { to: 'left', type: 'routine', action: 'list' },
      { to: 'right', type: 'routine', action: 'list' },
    ]);
  });
});
