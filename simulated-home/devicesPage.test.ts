import { execFile, spawn } from 'node:child_process';
import { readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { io } from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { encryptAnnouncement } from './devices/cipher.ts';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import { findRoute } from './server/httpRouter.ts';
import { createCaller } from './testing/createCaller.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

/** Runs the examples in docs/devices.md against a simulated home. */

const page = readFileSync('docs/devices.md', 'utf8');

function section(heading: string): string {
  const [, text] = page.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`The page has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

const scriptsOf = (heading: string) =>
  [...section(heading).matchAll(/```js\n([\s\S]*?)```/g)].map(([, script]) => script!);

/** Returns the messages in a section, each with the answer that the page promises. "…" matches anything. */
function conversationOf(heading: string) {
  const blocks = [...section(heading).matchAll(/```txt\n([\s\S]*?)```/g)].map(([, block]) => block!);
  const exchanges = blocks.join('').matchAll(/^(?!→)(.+)(?:\n→ (?:(\w+) )?(.+))?/gm);
  return [...exchanges].map(([, sent, event, answer]) => ({
    sent: sent!,
    event,
    answer: answer && JSON.parse(answer, (_, value) => (value === '…' ? expect.anything() : value)),
  }));
}

/** Returns the examples in the first column of the section's tables. */
const examplesOf = (heading: string) =>
  [...section(heading).matchAll(/^\| (`.*?`) +\|/gm)].flatMap(([, cell]) =>
    [...cell!.matchAll(/`(.+?)`/g)].map(([, example]) => example!),
  );

const splitLine = (line: string) => {
  const [, start = '', rest = ''] = /^(.*?)(?: (?=[[{])(.*))?$/.exec(line)!;
  return { start, body: rest ? JSON.parse(rest) : undefined };
};

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
  // The scripts import a package that the page tells its readers to install.
  symlinkSync(resolve('node_modules'), join(home.folder, 'node_modules'));
});
afterAll(() => home.close());

async function run(script: string, ...args: string[]) {
  const file = join(home.folder, 'script.mjs');
  writeFileSync(file, script);
  const { stdout } = await promisify(execFile)(process.execPath, [file, ...args]);
  return stdout
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));
}

test('the scripts control the lamps as described', async () => {
  const { email, password } = home.cloud.demoAccount;
  const phone = home.device('Kitchen lamp').address.replace(/\d+$/, '202');
  const args = [home.cloud.url, email, password, phone];
  expect(await run(scriptsOf('The encrypted link')[0]!, ...args)).toMatchObject([
    { type: 'status', status: 'on', brightness: { percentage: 40 } },
  ]);
  expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on' });

  const lamp = home.device('Sofa lamp');
  const links: boolean[] = [];
  home.cloud.devices.on('connected', ({ deviceId }, connected) => {
    if (deviceId === lamp.deviceId) links.push(connected);
  });
  // The scripts in these sections build on each other, so they run as one.
  const sections = ['Requests over HTTP', 'What devices do by themselves', 'Music', 'Firmware'];
  expect(await run(sections.flatMap(scriptsOf).join(''), ...args)).toMatchObject([
    { type: 'status', status: 'on', color: { red: 0, green: 255, blue: 0 } },
    { type: 'success' },
    { type: 'success' },
    { type: 'status', external: { mode: 'EXT_UDP' } },
    { type: 'status', external: { mode: 'EXT_OFF' } },
    { type: 'success' },
  ]);
  expect(lamp.journal.list('music').at(-1)).toMatchObject({ body: [2, 5, 255, 128, 0] });
  // The lamp restarts with the new firmware.
  await expect.poll(() => links).toEqual([false, true]);
});

/** Starts a script that doesn't end on its own. Returns its output line by line, and a function that ends it. */
function start(name: string, script: string, ...args: string[]) {
  const file = join(home.folder, name);
  writeFileSync(file, script);
  const running = spawn(process.execPath, [file, ...args], { stdio: ['ignore', 'pipe', 'inherit'] });
  return { lines: createInterface(running.stdout)[Symbol.asyncIterator](), end: () => running.kill() };
}

test("the example of a custom lamp joins the account and obeys the page's client", async () => {
  const { email, password } = home.cloud.demoAccount;
  const phone = home.device('Kitchen lamp').address.replace(/\d+$/, '203');
  const args = [home.cloud.url, email, password];
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const before = home.cloud.data.value.accounts[0]!.settings.devices;
  const devices = () => home.cloud.data.value.accounts[0]!.settings.devices;
  const client = scriptsOf('The encrypted link')[0]!.replace('Kitchen lamp', 'Workshop lamp');
  const newState = { status: 'on', brightness: { percentage: 40 } };
  const play = async () => {
    const lamp = start('lamp.mjs', scriptsOf('A device of your own')[0]!, ...args);
    try {
      await expect.poll(() => devices().length).toBe(before.length + 1);
      expect(await run(client, ...args, phone)).toMatchObject([{ type: 'status', ...newState }]);
      expect(JSON.parse((await lamp.lines.next()).value)).toMatchObject(newState);
    } finally {
      lamp.end();
    }
  };
  await play();
  const { aesKey } = devices().at(-1)!;
  // The key has to stay the same, because phones have stored it.
  await play();
  expect(devices().at(-1)).toMatchObject({ name: 'Workshop lamp', aesKey });
  await caller('POST /settings', { devices: before });
});

test('the example of an announced state is correct', () => {
  const [, state] = /^state=(.+)$/m.exec(page)!;
  const [, key, text] = /With the key `(\w+)` this one reads `(.+?)`/.exec(page)!;
  expect(encryptAnnouncement(key!, text!)).toBe(state);
});

test.each([
  ['Messages', 'Sofa lamp'],
  ['Robot vacuum', 'Robot vacuum'],
  ['What devices do by themselves', 'Sofa lamp'],
])('%s: a device answers as described', async (heading, name) => {
  for (const { sent, answer } of conversationOf(heading))
    expect(await home.device(name).receive(JSON.parse(sent), 'rest')).toMatchObject(answer);
});

test.each([
  ['Lamps', 'Shelf strip'],
  ['Air purifier', 'Air purifier'],
  ['Robot vacuum', 'Robot vacuum'],
])('%s: the device accepts every field, and all its fields are described', async (heading, name) => {
  const device = home.device(name);
  for (const example of examplesOf(heading)) {
    const fields = JSON.parse(`{${example}}`);
    const answer = await device.receive({ type: 'request', action: 'set', ...fields }, 'rest');
    expect(answer).toMatchObject({ type: 'status', ...fields });
  }
  const { behaviour, state } = findProduct(device.productId);
  const isMissing = (field: string) => !new RegExp(`[\`"]${field}[\`"]`).test(section(heading));
  expect(Object.keys({ ...behaviour.writableFields, ...state }).filter(isMissing)).toEqual([]);
});

test('devices answer at the paths on the page', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  const fountain = await home.addDevice({ name: 'Fountain', ...facts });
  const devices = { 'Requests over HTTP': home.device('Shelf strip'), 'Pet fountain': fountain };
  for (const [heading, { address, record }] of Object.entries(devices))
    for (const { sent, answer } of conversationOf(heading)) {
      const { start, body } = splitLine(sent);
      const [method, path] = start.split(' ');
      const headers = { Authorization: record.accessToken };
      const url = `http://${address}:3333${path}`;
      const response = await fetch(url, { method, headers, body: JSON.stringify(body) });
      expect(await response.json()).toMatchObject(answer);
    }
  const { records = [] } = findProduct(facts.productId);
  expect(records.filter((name) => !section('Pet fountain').includes(`\`${name}\``))).toEqual([]);
});

test('devices understand every script command on the page', () => {
  const words = examplesOf('What devices do by themselves');
  expect(words.length).toBeGreaterThan(10);
  for (const word of words) parseScript(word);
});

test('a new device can be set up over Wi-Fi, and answers over Bluetooth', async () => {
  const facts = {
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  };
  const lamp = await home.unpack({ name: 'New lamp', ...facts });
  const peer = lamp.setUp.advertisement!;
  const socket = connect(peer.port, peer.address);
  const answers = createInterface(socket)[Symbol.asyncIterator]();
  for (const { sent, answer } of conversationOf('Over Bluetooth')) {
    const [, endpoint, text] = /^(\S+) (.*)$/.exec(sent)!;
    socket.write(`${JSON.stringify({ id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text })}\n`);
    const reply = JSON.parse((await answers.next()).value);
    expect(reply).toEqual({ id: 1, answer: expect.any(String) });
    if (answer) expect(JSON.parse(reply.answer)).toMatchObject(answer);
  }
  socket.destroy();

  const [found, keys] = await run(scriptsOf('Over Wi-Fi')[0]!, lamp.address);
  expect(found).toMatchObject({ type: 'scan_wifi_results', ident: { unit_id: lamp.deviceId } });
  await expect.poll(() => lamp.connected).toBe(true);
  expect(keys).toEqual({ access_token: lamp.record.accessToken, aes_key: lamp.record.aesKey });
});

const DEVICE_NAME = /\{([A-Z][a-z]+ [a-z]+)\}/g;

/** Replaces device names in a line with the devices' cloud ids. */
const fill = (line: string) => line.replace(DEVICE_NAME, (_, name) => home.device(name).record.cloudDeviceId);

test('the cloud accepts every call and answers as described', async () => {
  let caller = createCaller(home.cloud);
  for (const { sent, answer } of conversationOf('Calls')) {
    const { start, body } = splitLine(fill(sent));
    const response = await caller(start, body);
    expect(response, sent).toMatchObject({ status: expect.toSatisfy((status) => status < 300) });
    if (answer) expect(response.body, sent).toMatchObject(answer);
    if (start === 'DELETE /auth/profile') caller = await caller.logIn(home.cloud.demoAccount);
    else if ((response.body as { accountToken?: string } | null)?.accountToken)
      caller = createCaller(home.cloud, response.body as typeof caller.account);
  }
});

test('the page describes every call for apps', () => {
  const text = page.replaceAll(DEVICE_NAME, 'id');
  const mentioned = [...text.matchAll(/(GET|POST|PUT|DELETE) (\/[^\s`?]+)/g)].map(
    ([, method, path]) => findRoute(cloudRoutes, method!, path!)?.route,
  );
  // Leaves out pages for browsers, and the firmware paths, which the script in the section about firmware covers.
  const isOfBrowser = ({ path }: { path: string }) =>
    /^\/(healthz|mailbox|website|shop|auth\/(confirm|reset)|firmware|alexa\/(consent|app|redirect))\b/.test(
      path,
    );
  const missing = cloudRoutes.filter((route) => !isOfBrowser(route) && !mentioned.includes(route));
  expect(missing.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
});

test("the page's listener prints events", async () => {
  const { email, password } = home.cloud.demoAccount;
  const listener = start('listener.mjs', scriptsOf('Events')[0]!, home.cloud.url, email, password);
  try {
    const { rooms } = home.cloud.io.sockets.adapter;
    const { smoId } = home.cloud.data.value.accounts[0]!;
    await expect.poll(() => rooms.get(smoId)?.size).toBe(1);
    home.device('Sofa lamp').change({ status: 'on' });
    home.device('Sofa lamp').change({ status: 'off' });
    const line = JSON.parse((await listener.lines.next()).value);
    expect(line).toMatchObject(['deviceState', { deviceId: home.device('Sofa lamp').deviceId }]);
  } finally {
    listener.end();
  }
});

test('the phones of an account receive the events on the page', async () => {
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const { smoId } = caller.account.user;
  const received: [event: string, payload: unknown][] = [];
  const [phone, other] = [0, 1].map(() => io(home.cloud.url, { transports: ['websocket'], forceNew: true }));
  try {
    other!.onAny((event, payload) => received.push([event, payload]));
    for (const socket of [phone!, other!]) socket.emit('register', smoId);
    await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(smoId)?.size).toBe(2);
    for (const { sent, event, answer } of conversationOf('Events')) {
      const { start, body } = splitLine(fill(sent.replaceAll('{account}', smoId)));
      if (start.includes('/')) await caller(start, body);
      else phone!.emit(start, body);
      await expect
        .poll(() => received.findLast(([name]) => name === event)?.[1], { message: sent })
        .toMatchObject(answer);
    }
  } finally {
    phone!.close();
    other!.close();
  }
});
