import { once } from 'node:events';
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { type IncomingHttpHeaders, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Packr } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type Phone, startPhone } from './startPhone.ts';

let root: string;
let phone: Phone;
let phoneHost: string;
const settings = { WEBSITE_URL: '"><script>x</script>&' };

beforeAll(async () => {
  root = await mkdtemp(join(tmpdir(), 'phone-'));
  const appFolder = join(root, 'app');
  await mkdir(join(appFolder, 'assets'), { recursive: true });
  await writeFile(join(appFolder, 'index.html'), '<!doctype html><head><title>App</title></head>');
  await writeFile(join(appFolder, 'assets', 'app.js'), 'start()');
  await writeFile(join(root, 'private.jpg'), 'private');
  phone = await startPhone({ folder: join(root, 'data'), address: '127.0.12.1', appFolder, settings });
  phoneHost = new URL(phone.url).host;
  const documents = join(root, 'data', 'documents');
  await writeFile(join(documents, 'a b,ü.jpg'), 'picture');
  await symlink(root, join(documents, 'out'));
});
afterAll(async () => {
  await phone.close();
  await rm(root, { recursive: true });
});

interface Answer {
  status: number;
  headers: IncomingHttpHeaders;
  body: string;
}

/** Sends the path unchanged, while `fetch` would normalise it. */
function get(path: string, headers: Record<string, string> = {}): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request({ host: '127.0.0.1', port: new URL(phone.url).port, path, headers }, async (answer) =>
      resolve({ status: answer.statusCode ?? 0, headers: answer.headers, body: await text(answer) }),
    )
      .on('error', reject)
      .end();
  });
}

it.each(['pmr://evil.example/x?a=1', 'pmr:////evil.example/x?a=1', 'pmr:///\\evil.example/x?a=1'])(
  'starts the app at the path in %s if no page is open',
  async (link) => {
    const { status, headers } = await get(`/open?link=${encodeURIComponent(link)}`);
    expect([status, headers.location]).toEqual([303, '/evil.example/x?a=1']);
  },
);

it('serves the page with the token and the settings at every path of the app', async () => {
  for (const path of ['/', '/index.html', '/link/alexa?code=1']) {
    const { body, headers } = await get(path);
    expect(body).toContain(`<meta name="phone-token" content="${phone.token}">`);
    expect(body).not.toContain('<script>');
    expect(headers).toMatchObject({ 'cache-control': 'no-store', 'x-frame-options': 'SAMEORIGIN' });
  }
  expect(await get('/assets/app.js')).toMatchObject({ status: 200, body: 'start()' });
  expect((await get('/phone/token')).body).toBe(phone.token);
});

it.each([
  ['/documents/a%20b%2C%C3%BC.jpg', 200, 'picture'],
  ['/documents/none.jpg', 404, 'no such file'],
  ['/documents/out/private.jpg', 400, 'documents folder'],
  ['/documents/%2e%2e/%2e%2e/private.jpg', 404, 'no such file'],
  ['/documents/..%2f..%2fprivate.jpg', 400, 'documents folder'],
  ['/documents/%252e%252e/private.jpg', 404, 'no such file'],
  ['/documents/%', 400, ''],
  ['/../private.jpg', 404, 'no such file'],
  ['/assets/..%2f..%2fprivate.jpg', 404, 'no such file'],
  ['/assets/none.js', 404, 'no such file'],
])('answers %s with %i', async (path, status, body) => {
  const answer = await get(path);
  expect(answer.status).toBe(status);
  expect(answer.body).toContain(body);
  expect(answer.headers['cross-origin-resource-policy']).toBe('same-origin');
});

it('survives invalid URLs, in requests for a page and for a socket', async () => {
  expect((await get('*[')).status).toBe(400);
  expect((await get('*[', { Connection: 'Upgrade', Upgrade: 'websocket' })).status).toBe(403);
});

it('refuses requests for a foreign host name that resolves to this machine', async () => {
  for (const path of ['/', '/phone/token', '/documents/a%20b%2C%C3%BC.jpg']) {
    const answer = await get(path, { Host: `evil.example:${new URL(phone.url).port}` });
    expect(answer.status).toBe(403);
    expect(answer.body).not.toContain(phone.token);
  }
});

it.each<[string, boolean, { origin?: string; host?: string; forwardedHost?: string; token?: string }]>([
  ['its own page', true, {}],
  ['its page behind another port', true, { origin: 'http://localhost:8080', host: 'localhost:8080' }],
  ['its page behind another name', true, { origin: 'https://home.example', forwardedHost: 'home.example' }],
  [
    'a foreign page behind that name',
    false,
    { origin: 'https://evil.example', forwardedHost: 'home.example' },
  ],
  ['a foreign name without HTTPS', false, { origin: 'http://evil.example', forwardedHost: 'evil.example' }],
  ['a page of another origin', false, { origin: 'http://evil.example' }],
  ['a page on another port', false, { origin: 'http://127.0.0.1:1' }],
  ['a page without an origin', false, { origin: 'null' }],
  ['a foreign name', false, { origin: 'http://evil.example', host: 'evil.example' }],
  ['a wrong token', false, { token: 'x'.repeat(32) }],
  ['a token of another length', false, { token: 'x' }],
])('accepts a connection from %s: %s', async (_who, isWelcome, caller) => {
  const { origin = `http://${phoneHost}`, host = phoneHost, forwardedHost, token = phone.token } = caller;
  const socket = new WebSocket(`ws://${phoneHost}/phone?page=1`, ['phone', token], {
    origin,
    headers: { Host: host, ...(forwardedHost && { 'X-Forwarded-Host': forwardedHost }) },
  });
  const outcome = await Promise.race([
    once(socket, 'open').then(() => true),
    once(socket, 'unexpected-response').then(([, answer]) => answer.statusCode),
  ]);
  expect(outcome).toBe(isWelcome || 403);
  socket.on('error', () => {});
  socket.terminate();
});

it('survives invalid messages', async () => {
  const messages = new Packr({ useRecords: false });
  const socket = new WebSocket(`ws://${phoneHost}/phone?page=odd`, ['phone', phone.token], {
    origin: `http://${phoneHost}`,
  });
  await once(socket, 'open');
  const silence = vi.spyOn(console, 'error').mockReturnValue();
  for (const nonsense of [
    null,
    7,
    { t: 'q' },
    { t: 'q', m: 'tcpWrite', a: 5 },
    { t: 'q', m: 'httpRequest', a: [] },
  ])
    socket.send(messages.pack(nonsense));
  socket.send(Buffer.from([0xc1, 0xff, 0xd9]));
  socket.send('no bytes');
  socket.send(messages.pack({ t: 'q', i: 'last', m: 'facts', a: [] }));
  const [answer] = await once(socket, 'message');
  expect(messages.unpack(answer)).toMatchObject({ i: 'last', r: {} });
  silence.mockRestore();
  socket.terminate();
});

it("continues a new page's scan when the old page disconnects late", async () => {
  const type = `_next${process.pid}._tcp`;
  const messages = new Packr({ useRecords: false });
  const scan = messages.pack({ t: 'q', m: 'mdnsScan', a: [type] });
  const open = async (page: string) => {
    const socket = new WebSocket(`ws://${phoneHost}/phone?page=${page}`, ['phone', phone.token], {
      origin: `http://${phoneHost}`,
    });
    await once(socket, 'open');
    socket.send(scan);
    return socket;
  };
  const older = await open('older');
  older.pause(); // delays its disconnect
  const newer = await open('newer');
  await new Promise((resolve) => setTimeout(resolve, 20));
  older.terminate();

  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port: 3333, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
  const [message] = await once(newer, 'message');
  expect(messages.unpack(message)).toMatchObject({ m: 'mdnsFound', a: [type, { port: 3333 }] });
  newer.terminate();
  lamp.destroy();
});

it.each([
  ['port', () => ({ port: Number(new URL(phone.url).port) }), /port \d+ is in use/],
  ['address', () => ({ address: '192.0.2.1' }), /no address 192\.0\.2\.1/],
])('reports clearly that its %s is not available', async (_what, difference, sentence) => {
  const options = { folder: join(root, 'other'), appFolder: root, ...difference() };
  await expect(startPhone(options)).rejects.toThrow(sentence);
});
