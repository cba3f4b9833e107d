import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { io } from 'socket.io-client';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { findRoute } from './server/httpRouter.ts';
import { createCaller } from './testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// The page docs/devices.md shows developers what they can send to devices and to the cloud, and what is answered:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}
//
// These tests send the examples of its sections to a simulated home, and compare the answers.

const page = readFileSync('docs/devices.md', 'utf8');

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
});
afterEach(() => home.close());

describe('devices answer as shown in', () => {
  it.each([
    ['Messages', 'Sofa lamp'],
    ['What devices do by themselves', 'Sofa lamp'],
    ['Robot vacuum', 'Robot vacuum'],
  ])('"%s"', async (section, device) => {
    for (const { sent, answer } of readExamples(section)) {
      const realAnswer = await home.device(device).receive(JSON.parse(sent), 'rest');
      expect.soft(realAnswer, sent).toMatchObject(answer);
    }
  });

  it('"Requests over HTTP"', async () => {
    await sendExamplesOverHttp('Requests over HTTP', home.device('Shelf strip'));
  });

  it('"Pet fountain"', async () => {
    const fountain = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };

    await sendExamplesOverHttp('Pet fountain', await home.addDevice({ name: 'Fountain', ...fountain }));
  });

  /** Sends examples such as `PUT /settings {"volume":5}`, and compares the answers. */
  async function sendExamplesOverHttp(section: string, { address, record }: SimulatedDevice) {
    for (const { sent, answer } of readExamples(section)) {
      const { method, path, json } = /^(?<method>\w+) (?<path>\S+) ?(?<json>.*)$/.exec(sent)!.groups!;
      const headers = { Authorization: record.accessToken };
      const response = await fetch(`http://${address}:3333${path}`, { method, headers, body: json || null });
      expect.soft(await response.json(), sent).toMatchObject(answer);
    }
  }

  // The simulated home has no radio. Instead, both sides send lines of JSON over TCP, which contain the page's texts.
  it('"Over Bluetooth"', async () => {
    const facts = {
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.310',
    };
    const newLamp = await home.unpack({ name: 'New lamp', ...facts });
    const { port, address } = newLamp.setUp.advertisement!;
    const phone = connect(port, address);
    onTestFinished(() => void phone.destroy());
    const lines = createInterface(phone)[Symbol.asyncIterator]();

    for (const { sent, answer } of readExamples('Over Bluetooth')) {
      const { endpoint, text } = /^(?<endpoint>\S+) (?<text>.*)$/.exec(sent)!.groups!;
      const request = { id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text };
      phone.write(`${JSON.stringify(request)}\n`);
      const reply = JSON.parse((await lines.next()).value);
      expect(reply).toEqual({ id: 1, answer: expect.any(String) });
      if (answer) expect.soft(JSON.parse(reply.answer), sent).toMatchObject(answer);
    }
  });
});

// The tables of these sections have a row for each field, with an example such as "temperature":2700.
describe.each([
  ['Lamps', 'Shelf strip'],
  ['Air purifier', 'Air purifier'],
  ['Robot vacuum', 'Robot vacuum'],
])('the section "%s"', (section, device) => {
  it('has only fields that the device accepts', async () => {
    for (const example of readTableExamples(section)) {
      const fields = JSON.parse(`{${example}}`);
      const answer = await home.device(device).receive({ type: 'request', action: 'set', ...fields }, 'rest');
      expect.soft(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it('mentions every field that the device has', () => {
    const { behaviour, state } = findProduct(home.device(device).productId);

    const fields = Object.keys({ ...behaviour.writableFields, ...state });
    expect(fields.filter((field) => !isMentioned(section, field))).toEqual([]);
  });
});

it('the section "Pet fountain" mentions every path of a fountain', () => {
  const { records: paths } = findProduct('@tovra.drinu');

  expect(paths).toContain('settings');
  expect(paths!.filter((path) => !isMentioned('Pet fountain', path))).toEqual([]);
});

// Devices store scripts, which consist of commands: for example, "p 1000;" waits for a second.
it('devices understand all script commands on the page', () => {
  const commands = readTableExamples('What devices do by themselves');

  expect(commands.length).toBeGreaterThan(10);
  for (const command of commands) expect.soft(() => parseScript(command), command).not.toThrow();
});

it('the cloud answers calls as shown', async () => {
  let app = createCaller(home.cloud);
  for (const { sent, answer } of readExamples('Calls')) {
    const { call, body } = splitCall(sent);
    const response = await app(call, body);

    // Later calls may need what this one has created, so the test ends with the first wrong answer.
    expect(response, sent).toMatchObject({ status: expect.toSatisfy((status) => status < 300) });
    if (answer) expect(response.body, sent).toMatchObject(answer);

    // The other calls are sent with the account that was just created, and with the demo account once it is deleted.
    if (['POST /auth/register', 'POST /auth/login'].includes(call))
      app = createCaller(home.cloud, response.body as typeof app.account);
    if (call === 'DELETE /auth/profile') app = await app.logIn(home.cloud.demoAccount);
  }
});

it('the page mentions all calls for apps', () => {
  const calls = page.replaceAll(DEVICE_NAME, 'id').matchAll(/(GET|POST|PUT|DELETE) (\/[^\s`?]+)/g);
  const mentioned = [...calls].map(([, method, path]) => findRoute(cloudRoutes, method!, path!)?.route);

  const missing = cloudRoutes.filter((route) => !mentioned.includes(route) && isForApps(route.path));

  expect(missing.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
});

const NOT_FOR_APPS = [
  '/healthz', // for monitoring
  '/firmware', // for a script, which has its own documentation
  // Pages that open in a browser:
  '/mailbox',
  '/website',
  '/shop',
  '/auth/confirm',
  '/auth/reset',
  '/alexa/consent',
  '/alexa/app',
  '/alexa/redirect',
];
const isForApps = (path: string) =>
  !NOT_FOR_APPS.some((start) => path === start || path.startsWith(`${start}/`));

// In this section, an arrow leads to the event that the user's other phones get from the cloud:
//
//     publishSettings {"customerId":"{account}","timers":[]}
//     → syncSettings {"timers":[]}
it('a phone gets the events that are shown when another phone sends something', async () => {
  const app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const { smoId: account } = app.account.user;
  const [phone, otherPhone] = [connectPhone(account), connectPhone(account)];
  const received: Record<string, unknown> = {};
  otherPhone.onAny((event, payload) => {
    received[event] = payload;
  });
  await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(account)?.size).toBe(2);

  for (const { sent, event, answer } of readExamples('Events')) {
    const { call, body } = splitCall(sent.replaceAll('{account}', account));
    if (call.startsWith('POST ')) await app(call, body);
    else phone.emit(call, body);

    await expect.poll(() => received[event!], { message: sent }).toMatchObject(answer);
  }
});

function connectPhone(account: string) {
  const phone = io(home.cloud.url, { transports: ['websocket'], forceNew: true });
  onTestFinished(() => void phone.close());
  return phone.emit('register', account);
}

/** A device such as "{Sofa lamp}", but not "{account}". */
const DEVICE_NAME = /\{([A-Z][a-z]+ [a-z]+)\}/g;

/** Separates a call or event from its JSON, and replaces names such as "{Sofa lamp}" by the ids of these devices. */
function splitCall(line: string) {
  const withIds = line.replace(DEVICE_NAME, (_, name) => home.device(name).record.cloudDeviceId);
  const [, call = '', json] = /^(.*?)(?: ([[{].*))?$/.exec(withIds)!;
  return { call, body: json && JSON.parse(json) };
}

/** Returns the text below a heading, without the sections below the next heading. */
function readSection(heading: string): string {
  const [, text] = page.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`docs/devices.md has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

/** Returns what is sent in the section's examples, each with the answer or event in the next line. "…" is any value. */
function readExamples(heading: string) {
  const blocks = [...readSection(heading).matchAll(/```txt\n([\s\S]*?)```/g)].map(([, block]) => block);
  const examples = [...blocks.join('').matchAll(/^(?!→)(.+)(?:\n→ (?:(\w+) )?(.+))?/gm)];
  if (!examples.some(([, , , answer]) => answer))
    throw new Error(`The section "${heading}" has no answers to compare`);
  return examples.map(([, sent = '', event, answer]) => ({
    sent,
    event,
    answer: answer && JSON.parse(answer, (_, value) => (value === '…' ? expect.anything() : value)),
  }));
}

/** Returns the examples in the first column of a section's tables. */
function readTableExamples(heading: string): string[] {
  const cells = [...readSection(heading).matchAll(/^\| (`.*?`) +\|/gm)].map(([, cell]) => cell);
  const examples = [...cells.join('').matchAll(/`(.+?)`/g)].map(([, example]) => example!);
  if (examples.length === 0) throw new Error(`The tables in "${heading}" have no examples`);
  return examples;
}

/** Whether a section has this name between backticks or quotation marks. */
const isMentioned = (heading: string, name: string) =>
  new RegExp(`[\`"]${name}[\`"]`).test(readSection(heading));
