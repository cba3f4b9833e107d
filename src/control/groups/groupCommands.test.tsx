/*
 * Checks which lamps of a group get a command, and what sendGroupCommand resolves to. Both lamps
 * are switched to a cloud connection before each test, so the tests differ only in the hook's
 * second argument.
 */
import { beforeEach, expect, it } from 'vitest';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useCommandGroupState } from './useCommandGroupState';

// The app can send commands to lamps directly, or through the cloud. These two lamps can only be reached through the
// cloud.

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('left', {});
  home.addDevice('right', {});
  home.addGroup('both', ['left', 'right']);
  home.connect('left', { type: 'cloud' });
  home.connect('right', { type: 'cloud' });
});

it('by default, a group gets no commands through the cloud', async () => {
  const group = drawHook(home, () => useCommandGroupState('both'));

  const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

  // Skipped lamps aren't reported as failures. They are simply missing from the outcomes.
  expect(outcomes).toEqual([]);
  expect(home.takeSent()).toEqual([]);
});

it('a group gets commands through the cloud if that is allowed', async () => {
  const group = drawHook(home, useCommandsThroughCloud);

  const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

  expect(outcomes).toEqual([
    { deviceId: 'left', status: 'success' },
    { deviceId: 'right', status: 'success' },
  ]);
  // Puts the recipient and the fields of its message into one object. toMatchObject then ignores
  // further fields, but still requires exactly two messages.
  const sent = home.takeSent().map(([to, message]) => ({ to, ...message }));
  expect(sent).toMatchObject([
    { to: 'left', type: 'routine', action: 'list' },
    { to: 'right', type: 'routine', action: 'list' },
  ]);
});

function useCommandsThroughCloud() {
  const isLocalOnly = false;
  return useCommandGroupState('both', isLocalOnly);
}
