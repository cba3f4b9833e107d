import { execFile } from 'node:child_process';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { readSection } from './testing/devicesPage.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// The page docs/devices.md has scripts that show developers how to control devices, and how to build one. They print what
// they receive, as lines of JSON. These tests run the scripts in a simulated home.

let home: SimulatedHome;
/** The arguments of most scripts: the address of the cloud, and an account. */
let login: string[];
beforeEach(async () => {
  home = await startSimulatedHome();
  const { url, demoAccount } = home.cloud;
  login = [url, demoAccount.email, demoAccount.password];
});
afterEach(() => home.close());

it('the script in "The encrypted link" switches the kitchen lamp on, with 40 %', async () => {
  const answers = await run(readScript('The encrypted link'), ...login, `${home.subnet}.202`);

  const newState = { status: 'on', brightness: { percentage: 40 } };
  expect(answers).toMatchObject([{ type: 'status', ...newState }]);
  expect(home.device('Kitchen lamp').state).toMatchObject(newState);
});

it('the script in "Requests over HTTP" turns the sofa lamp green', async () => {
  const answers = await run(readScript('Requests over HTTP'), ...login);

  const newState = { status: 'on', color: { red: 0, green: 255, blue: 0 } };
  expect(answers).toMatchObject([{ type: 'status', ...newState }]);
  expect(home.device('Sofa lamp').state).toMatchObject(newState);
});

// The page says that its short scripts are appended to the one in "Requests over HTTP".
describe('the short script for the sofa lamp', () => {
  /** Resolves to the answers that the short script prints, without that of the first script. */
  async function runShortScript(section: string) {
    const [, ...answers] = await run(readScript('Requests over HTTP') + readScript(section), ...login);
    return answers;
  }

  it('in "What devices do by themselves" starts an effect, and then stops it', async () => {
    const answers = await runShortScript('What devices do by themselves');

    expect(answers).toMatchObject([{ type: 'success' }, { type: 'success' }]);
  });

  it('in "Music" makes the lamp follow the music, sends it orange, and then ends the music', async () => {
    const answers = await runShortScript('Music');

    expect(answers).toMatchObject([{ external: { mode: 'EXT_UDP' } }, { external: { mode: 'EXT_OFF' } }]);
    const [red, green, blue] = [255, 128, 0];
    const lastPacket = home.device('Sofa lamp').journal.list('music').at(-1);
    expect(lastPacket).toMatchObject({ body: [2, 5, red, green, blue] }); // all packets begin with 2 and 5
  });

  it('in "Firmware" installs new firmware, with which the lamp restarts', async () => {
    const { deviceId } = home.device('Sofa lamp');
    const connections: object[] = [];
    home.cloud.devices.on('connected', (device, connected) =>
      connections.push({ deviceId: device.deviceId, connected }),
    );

    expect(await runShortScript('Firmware')).toMatchObject([{ type: 'success' }]);

    await expect
      .poll(() => connections)
      .toEqual([
        { deviceId, connected: false },
        { deviceId, connected: true },
      ]);
  });
});

describe('the script in "Over Wi-Fi"', () => {
  it('prints the id and versions of a new lamp, and the networks that it sees', async () => {
    const lamp = await home.unpackLamp();
    home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });

    const [answer] = await run(readScript('Over Wi-Fi'), lamp.address);

    const toHex = (text: string) => Buffer.from(text).toString('hex');
    expect(answer).toMatchObject({
      type: 'scan_wifi_results',
      ident: { unit_id: lamp.deviceId, hw_version: '3', fw_version: 'V1.1.1.310', fw_build: '310' },
      networks: [{ ssid: toHex('Home') }, { ssid: toHex('Gäste'), rssi: -70 }],
    });
  });

  it('sets the lamp up with the keys that it prints', async () => {
    const lamp = await home.unpackLamp();

    const [, keys] = await run(readScript('Over Wi-Fi'), lamp.address);

    await expect.poll(() => lamp.connected).toBe(true);
    expect(keys).toEqual({ access_token: lamp.record.accessToken, aes_key: lamp.record.aesKey });
  });
});

it('the script in "Events" prints what happens in the home', async () => {
  const lamp = home.device('Sofa lamp');
  const { readOutput } = start(readScript('Events'), ...login);
  await expect.poll(() => home.cloud.journal.list('register')).toHaveLength(1); // from now on, it gets events

  lamp.change({ status: 'on' });

  await expect.poll(readOutput).toMatchObject([['deviceState', { deviceId: lamp.deviceId }]]);
});

describe('the script in "A device of your own"', () => {
  const devicesInAccount = () => home.cloud.storedAccount.settings.devices;

  async function startWorkshopLamp() {
    const lamp = start(readScript('A device of your own'), ...login);
    await expect.poll(devicesInAccount).toContainEqual(expect.objectContaining({ name: 'Workshop lamp' }));
    return lamp;
  }

  /** Runs the page's script that switches the kitchen lamp on with 40 %, but for the workshop lamp. */
  function switchOnWorkshopLamp() {
    const script = readScript('The encrypted link');
    expect(script).toContain('Kitchen lamp');
    return run(script.replace('Kitchen lamp', 'Workshop lamp'), ...login, `${home.subnet}.202`);
  }

  it('adds a lamp to the account, which does what a phone asks', async () => {
    const countBefore = devicesInAccount().length;
    const { readOutput } = await startWorkshopLamp();
    expect(devicesInAccount()).toHaveLength(countBefore + 1);

    const newState = { status: 'on', brightness: { percentage: 40 } };
    expect(await switchOnWorkshopLamp()).toMatchObject([{ type: 'status', ...newState }]);
    await expect.poll(readOutput).toMatchObject([newState]); // the lamp prints its state
  });

  it('uses the same key after a restart, because phones have stored it', async () => {
    const { stop } = await startWorkshopLamp();
    const devices = structuredClone(devicesInAccount()); // with their keys
    stop();

    await startWorkshopLamp();

    expect(await switchOnWorkshopLamp()).toMatchObject([{ type: 'status', status: 'on' }]);
    expect(devicesInAccount()).toEqual(devices);
  });
});

/** Returns the script in the section with this heading. */
function readScript(heading: string): string {
  const [, script] = /```js\n(.*?)```/s.exec(readSection(heading)) ?? [];
  if (!script) throw new Error(`The section "${heading}" has no script`);
  return script;
}

/** Runs a script to its end. Resolves to everything that it has printed. */
async function run(script: string, ...args: string[]): Promise<unknown[]> {
  const { end, readOutput } = start(script, ...args);
  await end;
  return readOutput();
}

/** Starts a script, which runs at most until the test ends. `readOutput` parses the lines that it has printed so far. */
function start(script: string, ...args: string[]) {
  const end = promisify(execFile)(process.execPath, ['--input-type=module', '-', ...args]);
  end.child.stdin!.end(script);
  const lines: string[] = [];
  createInterface(end.child.stdout!).on('line', (line) => lines.push(line));
  const readOutput = (): unknown[] => lines.map((line) => JSON.parse(line));
  const stop = () => {
    end.catch(() => {}); // a stopped script counts as failed
    end.child.kill();
  };
  onTestFinished(stop);
  return { end, readOutput, stop };
}
