import type { openTestControls } from '#/control/testing/openTestControls';

/** Returns the routine commands that devices have received since the last call, such as "lamp put". */
export const takeRoutineCommands = (home: ReturnType<typeof openTestControls>): string[] =>
  home.takeSent().map(([device, message]) => {
    const [, action] = JSON.stringify(message).match(/"action":"(\w+)"/) ?? [];
    return `${device} ${action}`;
  });
