import { spawn } from 'node:child_process';

interface RunOptions {
  env?: Record<string, string>;
  /** Called every second. If this returns true, the command is killed. */
  isStuck?: () => boolean;
}

const running = new Set<number>();

function killGroup(group: number): void {
  try {
    process.kill(-group, 'SIGKILL');
  } catch {
    // All processes of the group have already ended.
  }
}

export function killCommands(): void {
  for (const group of running) killGroup(group);
}

/** Runs a command, and kills all processes that it leaves behind. Resolves with whether the command succeeded. */
export function runCommand(
  command: string,
  args: string[],
  { env, isStuck }: RunOptions = {},
): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      stdio: ['ignore', 'inherit', 'inherit'],
      env: { ...process.env, ...env },
      detached: true, // its own process group
    });
    const group = child.pid;
    if (group) running.add(group);
    const watching = setInterval(() => {
      if (group && isStuck?.()) killGroup(group);
    }, 1000);
    const finish = (succeeded: boolean) => {
      clearInterval(watching);
      if (group) {
        killGroup(group);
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
