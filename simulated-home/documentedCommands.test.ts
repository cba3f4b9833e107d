import { expect, it } from 'vitest';
import { parseScript } from './devices/commandScript.ts';
import { requireTableExamples } from './testing/devicesPage.ts';

// Devices store scripts, which they can run without the app. A script consists of commands: for example, "p 1000;" waits
// for a second. The page docs/devices.md lists them in its section "What devices do by themselves".
it('devices understand all script commands on the page', () => {
  const commands = requireTableExamples('What devices do by themselves');

  expect(commands.length).toBeGreaterThan(10);
  for (const command of commands) expect.soft(() => parseScript(command), command).not.toThrow();
});
