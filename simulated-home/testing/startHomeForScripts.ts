import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { expect } from 'vitest';
import { readScripts } from './devicesPage.ts';
import { startTestHome } from './startTestHome.ts';

/** Starts a home in which the scripts of docs/devices.md can run. */
export async function startHomeForScripts() {
  const home = await startTestHome();
  // Some scripts import packages that their readers have to install.
  symlinkSync(resolve('node_modules'), join(home.folder, 'node_modules'));
  const { url, demoAccount } = home.cloud;
  /** The arguments of most scripts: the address of the cloud, and an account. */
  const login = [url, demoAccount.email, demoAccount.password];
  /** An address for scripts that act as a phone at home. */
  const phoneAddress = `${home.subnet}.202`;
  const started: ChildProcess[] = [];

  function saveScript(script: string): string {
    const file = join(home.folder, `script-${Math.random()}.mjs`);
    writeFileSync(file, script);
    return file;
  }

  /** Runs a script to its end. Returns the JSON in each line of its output. */
  async function run(script: string, ...args: string[]): Promise<unknown[]> {
    const { stdout } = await promisify(execFile)(process.execPath, [saveScript(script), ...args]);
    return stdout
      .trim()
      .split('\n')
      .map((line) => JSON.parse(line));
  }

  /** Starts a script that runs until `stop` is called or the home closes. */
  function start(script: string, ...args: string[]) {
    const child = spawn(process.execPath, [saveScript(script), ...args], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    started.push(child);
    const lines = createInterface(child.stdout)[Symbol.asyncIterator]();
    return {
      /** Resolves to the JSON in the next line of the output. */
      readLine: async () => JSON.parse((await lines.next()).value),
      stop: () => child.kill(),
    };
  }

  return {
    ...home,
    login,
    phoneAddress,
    run,
    start,

    /** Runs the script in a section of the page, by default with the login. Resolves to the answers that it prints. */
    runScript(section: string, args = [...login, phoneAddress]) {
      const [script] = readScripts(section);
      return run(script!, ...args);
    },
    /**
     * Runs the short script in a section of the page. As the page says, it is appended to the script that turns the sofa
     * lamp green. Resolves only to the answers that the short script itself prints.
     */
    async runShortScript(section: string) {
      const scripts = [...readScripts('Requests over HTTP'), ...readScripts(section)];
      const [firstAnswer, ...answers] = await run(scripts.join(''), ...login);
      const green = { red: 0, green: 255, blue: 0 };
      expect(firstAnswer).toMatchObject({ type: 'status', status: 'on', color: green });
      return answers;
    },
    /** Starts the script that prints the events of the home, and waits until it gets them. */
    async startEventScript() {
      const [script] = readScripts('Events');
      const listener = start(script!, ...login);
      const { smoId } = home.cloud.storedAccount;
      await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(smoId)?.size).toBe(1);
      return listener;
    },

    async close() {
      for (const child of started) child.kill();
      await home.close();
    },
  };
}

export type HomeForScripts = Awaited<ReturnType<typeof startHomeForScripts>>;
