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

/** Plays what the page about devices says. */

const page = readFileSync('docs/devices.md', 'utf8');

function section(heading: string): string {
  const [, text] = page.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`The page has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

const scriptsOf = (heading: string) =>
  [...section(heading).matchAll(/```js\n([\s\S]*?)```/g)].map(([, script]) => script!);

/** What is sent, line by line, and the answer that the page promises; "…" fits anything. */
function conversationOf(heading: string) {
  const blocks = [...section(heading).matchAll(/```txt\n([\s\S]*?)```/g)].map(([, block]) => block!);
  const exchanges = blocks.join('').matchAll(/^(?!→)(.+)(?:\n→ (?:(\w+) )?(.+))?/gm);
  return [...exchanges].map(([, sent, event, answer]) => ({
    sent: sent!,
    event,
    answer: answer && JSON.parse(answer, (_, value) => (value === '…' ? expect.anything() : value)),
  }));
}

/** The examples in the first column of the section's tables. */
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
  // Where the scripts find the package that the page has their readers install.
  symlinkSync(resolve('node_modules'), join(home.folder, 'node_modules'));
});
afterAll(() => home.close());

async function run(script: string, ...given: string[]) {
  const file = join(home.folder, 'script.mjs');
  writeFileSync(file, script);
  const { stdout } = await promisify(execFile)(process.execPath, [file, ...given]);
  return stdout
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));
}

test('the scripts switch the lamps that they say', async () => {
  const { email, password } = home.cloud.demoAccount;
  const phone = home.device('Kitchen lamp').address.replace(/\d+$/, '202');
  const given = [home.cloud.url, email, password, phone];
  expect(await run(scriptsOf('The encrypted link')[0]!, ...given)).toMatchObject([
    { type: 'status', status: 'on', brightness: { percentage: 40 } },
  ]);
  expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on' });

  const lamp = home.device('Sofa lamp');
  const links: boolean[] = [];
  home.cloud.devices.on('connected', ({ deviceId }, connected) => {
    if (deviceId === lamp.deviceId) links.push(connected);
  });
  // Each of the others goes on where the one before it ends.
  const sections = ['Requests over HTTP', 'What devices do by themselves', 'Music', 'Firmware'];
  expect(await run(sections.flatMap(scriptsOf).join(''), ...given)).toMatchObject([
    { type: 'status', status: 'on', color: { red: 0, green: 255, blue: 0 } },
    { type: 'success' },
    { type: 'success' },
    { type: 'status', external: { mode: 'EXT_UDP' } },
    { type: 'status', external: { mode: 'EXT_OFF' } },
    { type: 'success' },
  ]);
  expect(lamp.journal.list('music').at(-1)).toMatchObject({ body: [2, 5, 255, 128, 0] });
  // New firmware starts the lamp anew.
  await expect.poll(() => links).toEqual([false, true]);
});

/** Starts a script that runs until it is ended, and hands over what it prints, line by line. */
function start(name: string, script: string, ...given: string[]) {
  const file = join(home.folder, name);
  writeFileSync(file, script);
  const running = spawn(process.execPath, [file, ...given], { stdio: ['ignore', 'pipe', 'inherit'] });
  return { lines: createInterface(running.stdout)[Symbol.asyncIterator](), end: () => running.kill() };
}

test("a lamp of one's own does what the page's client says, and joins the account", async () => {
  const { email, password } = home.cloud.demoAccount;
  const phone = home.device('Kitchen lamp').address.replace(/\d+$/, '203');
  const given = [home.cloud.url, email, password];
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const before = home.cloud.data.value.accounts[0]!.settings.devices;
  const devices = () => home.cloud.data.value.accounts[0]!.settings.devices;
  const client = scriptsOf('The encrypted link')[0]!.replace('Kitchen lamp', 'Workshop lamp');
  const told = { status: 'on', brightness: { percentage: 40 } };
  const play = async () => {
    const lamp = start('lamp.mjs', scriptsOf('A device of your own')[0]!, ...given);
    try {
      await expect.poll(() => devices().length).toBe(before.length + 1);
      expect(await run(client, ...given, phone)).toMatchObject([{ type: 'status', ...told }]);
      expect(JSON.parse((await lamp.lines.next()).value)).toMatchObject(told);
    } finally {
      lamp.end();
    }
  };
  await play();
  const { aesKey } = devices().at(-1)!;
  // Phones go on with the key that they know.
  await play();
  expect(devices().at(-1)).toMatchObject({ name: 'Workshop lamp', aesKey });
  await caller('POST /settings', { devices: before });
});

test('the announced state reads as the page says', () => {
  const [, state] = /^state=(.+)$/m.exec(page)!;
  const [, key, text] = /With the key `(\w+)` this one reads `(.+?)`/.exec(page)!;
  expect(encryptAnnouncement(key!, text!)).toBe(state);
});

test.each([
  ['Messages', 'Sofa lamp'],
  ['Robot vacuum', 'Robot vacuum'],
  ['What devices do by themselves', 'Sofa lamp'],
])('%s: a device answers so', async (heading, name) => {
  for (const { sent, answer } of conversationOf(heading))
    expect(await home.device(name).receive(JSON.parse(sent), 'rest')).toMatchObject(answer);
});

test.each([
  ['Lamps', 'Shelf strip'],
  ['Air purifier', 'Air purifier'],
  ['Robot vacuum', 'Robot vacuum'],
])('%s: the device takes every field, and the page knows all of its fields', async (heading, name) => {
  const device = home.device(name);
  for (const example of examplesOf(heading)) {
    const fields = JSON.parse(`{${example}}`);
    const answer = await device.receive({ type: 'request', action: 'set', ...fields }, 'rest');
    expect(answer).toMatchObject({ type: 'status', ...fields });
  }
  const { behaviour, state } = findProduct(device.productId);
  const isMissing = (field: string) => !new RegExp(`[\`"]${field}[\`"]`).test(section(heading));
  expect(Object.keys({ ...behaviour.writes, ...state }).filter(isMissing)).toEqual([]);
});

test('devices answer at the paths that the page names', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  const fountain = await home.addDevice({ name: 'Fountain', ...facts });
  const devices = { 'Requests over HTTP': home.device('Shelf strip'), 'Pet fountain': fountain };
  for (const [heading, { address, record }] of Object.entries(devices))
    for (const { sent, answer } of conversationOf(heading)) {
      const { start, body } = splitLine(sent);
      const [method, path] = start.split(' ');
      const headers = { Authorization: record.accessToken };
      const url = `http://${address}:3333${path}`;
      const given = await fetch(url, { method, headers, body: JSON.stringify(body) });
      expect(await given.json()).toMatchObject(answer);
    }
  const { records = [] } = findProduct(facts.productId);
  expect(records.filter((name) => !section('Pet fountain').includes(`\`${name}\``))).toEqual([]);
});

test('devices understand every word of the scripts', () => {
  const words = examplesOf('What devices do by themselves');
  expect(words.length).toBeGreaterThan(10);
  for (const word of words) parseScript(word);
});

test('a new device joins the home over Wi-Fi, and listens over Bluetooth', async () => {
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
    const given = JSON.parse((await answers.next()).value);
    expect(given).toEqual({ id: 1, answer: expect.any(String) });
    if (answer) expect(JSON.parse(given.answer)).toMatchObject(answer);
  }
  socket.destroy();

  const [found, keys] = await run(scriptsOf('Over Wi-Fi')[0]!, lamp.address);
  expect(found).toMatchObject({ type: 'scan_wifi_results', ident: { unit_id: lamp.deviceId } });
  await expect.poll(() => lamp.connected).toBe(true);
  expect(keys).toEqual({ access_token: lamp.record.accessToken, aes_key: lamp.record.aesKey });
});

const DEVICE_NAME = /\{([A-Z][a-z]+ [a-z]+)\}/g;

/** Puts the cloud's ids where the page has names. */
const fill = (line: string) => line.replace(DEVICE_NAME, (_, name) => home.device(name).record.cloudDeviceId);

test('the cloud takes every call and answers so', async () => {
  let caller = createCaller(home.cloud);
  for (const { sent, answer } of conversationOf('Calls')) {
    const { start, body } = splitLine(fill(sent));
    const given = await caller(start, body);
    expect(given, sent).toMatchObject({ status: expect.toSatisfy((status) => status < 300) });
    if (answer) expect(given.body, sent).toMatchObject(answer);
    if (start === 'DELETE /auth/profile') caller = await caller.logIn(home.cloud.demoAccount);
    else if ((given.body as { accountToken?: string } | null)?.accountToken)
      caller = createCaller(home.cloud, given.body as typeof caller.account);
  }
});

test('the page knows all calls of apps', () => {
  const text = page.replaceAll(DEVICE_NAME, 'id');
  const mentioned = [...text.matchAll(/(GET|POST|PUT|DELETE) (\/[^\s`?]+)/g)].map(
    ([, method, path]) => findRoute(cloudRoutes, method!, path!)?.route,
  );
  // The script about firmware asks for images by addresses of its own.
  const isOfBrowser = ({ path }: { path: string }) =>
    /^\/(healthz|mailbox|website|shop|auth\/(confirm|reset)|firmware|alexa\/(consent|app|redirect))\b/.test(
      path,
    );
  const missing = cloudRoutes.filter((route) => !isOfBrowser(route) && !mentioned.includes(route));
  expect(missing.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
});

test("the page's listener prints what happens", async () => {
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

test('the phones of an account hear what the page says', async () => {
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const { smoId } = caller.account.user;
  const heard: [event: string, payload: unknown][] = [];
  const [phone, other] = [0, 1].map(() => io(home.cloud.url, { transports: ['websocket'], forceNew: true }));
  try {
    other!.onAny((event, payload) => heard.push([event, payload]));
    for (const socket of [phone!, other!]) socket.emit('register', smoId);
    await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(smoId)?.size).toBe(2);
    for (const { sent, event, answer } of conversationOf('Events')) {
      const { start, body } = splitLine(fill(sent.replaceAll('{account}', smoId)));
      if (start.includes('/')) await caller(start, body);
      else phone!.emit(start, body);
      await expect
        .poll(() => heard.findLast(([name]) => name === event)?.[1], { message: sent })
        .toMatchObject(answer);
    }
  } finally {
    phone!.close();
    other!.close();
  }
});
