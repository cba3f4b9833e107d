import { spawn } from 'node:child_process';

interface RunOptions {
  env?: Record<string, string>;
  /** Asked every second: whether the command has given up. */
  isStuck?: () => boolean;
}

const running = new Set<number>();

/** Ends a command with all that it has started. */
function end(group: number): void {
  try {
    process.kill(-group, 'SIGKILL');
  } catch {
    // Nothing is left of it.
  }
}

export function endCommands(): void {
  for (const group of running) end(group);
}

/** Runs a command to its end, after which nothing that it has started is left. */
export function runCommand(
  command: string,
  args: string[],
  { env, isStuck }: RunOptions = {},
): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      stdio: ['ignore', 'inherit', 'inherit'],
      env: { ...process.env, ...env },
      detached: true, // a group of its own
    });
    const group = child.pid;
    if (group) running.add(group);
    const watching = setInterval(() => {
      if (group && isStuck?.()) end(group);
    }, 1000);
    const finish = (succeeded: boolean) => {
      clearInterval(watching);
      if (group) {
        end(group);
        running.delete(group);
      }
      resolve(succeeded);
    };
    child.once('error', (error) => {
      console.error(`${command} could not be started: ${error.message}`);
      finish(false);
    });
    child.once('exit', (status) => finish(status === 0));
  });
}
