import type { openTestControls } from '#/control/testing/openTestControls';

const changes: Record<string, string> = { put: 'stored on', delete: 'deleted from' };

/** Returns what was done with routines on devices since the last call, such as "stored on lamp". */
export const takeRoutineChanges = (home: ReturnType<typeof openTestControls>): string[] =>
  home.takeSent().map(([device, message]) => {
    const [, action = ''] = JSON.stringify(message).match(/"action":"(\w+)"/) ?? [];
    return `${changes[action] ?? action} ${device}`;
  });
