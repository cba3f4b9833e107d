import { beforeEach, expect, it, vi } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import { localRestServices as services } from './localRestServices';

const sent: HttpRequest[] = [];
let answer = '{"type":"success"}';
vi.mock('#/platform/http', () => ({
  sendHttp: async (request: HttpRequest) => {
    sent.push(request);
    return { status: 200, headers: {}, body: new TextEncoder().encode(answer) };
  },
}));

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  sent.length = 0;
  answer = '{"type":"success"}';
});

const ipAddress = '127.0.20.3';
const url = (path: string) => `http://${ipAddress}:3333/api/v1/${path}`;
const lamp = { localDeviceId: 'a', productId: '@tovra.lighting.cw-ww.gu10', accessToken: 'token' };
const fountain = { ...lamp, productId: '@tovra.drinu-dev' };

const basic = ['Authorization', 'Content-Type'];
const withId = [...basic, 'X-Request-Id'];
const withAgent = [...basic, 'User-Agent'];

it.each([
  ['the state', () => services.getDeviceStateLocal('token', ipAddress), { type: 'request' }, basic, 10_000],
  [
    'legacy information',
    () => services.getDeviceSystemInfoLegacy('token', ipAddress, 0),
    { type: 'info' },
    basic,
    10_000,
  ],
  ['a ping', () => services.getDevicePingLocal('token', ipAddress, 2000), { type: 'ping' }, withId, 2000],
  [
    'a command',
    () => services.sendCommandLocal('token', ipAddress, { type: 'geo', ts: 5 }),
    { type: 'geo', ts: 1000 },
    withId,
    10_000,
  ],
  [
    'an update',
    () => services.updateFW('token', ipAddress, 'http://i'),
    { type: 'fw_update', url: 'http://i', ts: 1000 },
    withId,
    120_000,
  ],
  [
    'a state write',
    () => write(lamp, 'default', { type: 'request', ts: 5 }),
    { type: 'request', ts: 1000 },
    withAgent,
    10_000,
  ],
  [
    "a write to a fountain's unknown path",
    () => write(fountain, 'device/mcu_upgrade?target=x', { a: 1 }),
    { a: 1, ts: 1000 },
    withAgent,
    10_000,
  ],
])('uses the command path for %s', async (_, send, command, headers, timeout) => {
  await send();
  expect(sent).toMatchObject([{ method: 'PUT', url: url('system/command'), timeout }]);
  expect(JSON.parse(sent[0]!.body as string)).toEqual({ command });
  expect(Object.keys(sent[0]!.headers!).sort()).toEqual(headers.toSorted());
  expect(sent[0]!.headers).toMatchObject({ Authorization: 'token' });
});

const write = (device: typeof lamp, path: string, message: Record<string, unknown> | Uint8Array) =>
  services.sendCommandToDedicatedEndpoint({ device, ipAddress, message, options: { path } });
const read = (device: typeof lamp, path: string) =>
  services.readDataFromDedicatedEndpoint({ device, ipAddress, options: { path } });

const image = Uint8Array.of(1, 2, 3);
it.each([
  ['device/settings', { type: 'request', mode: 1 }, '{"mode":1}', 'application/json', 10_000],
  ['device/timer', { type: 'request', mode: 1 }, '{"type":"request","mode":1}', 'application/json', 10_000],
  ['device/mcu_upgrade', { type: 'x' }, '{"type":"x"}', 'application/json', 300_000],
  ['device/mcu_upgrade?target=water_tray', image, image, 'application/octet-stream', 300_000],
])("writes to the fountain's path %s", async (path, message, body, contentType, timeout) => {
  expect(await write(fountain, path, message)).toEqual({ type: 'success' });
  expect(sent).toMatchObject([{ method: 'POST', url: url(path), body, timeout }]);
  expect(sent[0]!.headers!['Content-Type']).toBe(contentType);
});

it('reads only paths that the product has', async () => {
  expect(await read(fountain, 'segment_data')).toEqual([]);
  expect(await read(lamp, 'device/timer')).toEqual([]);
  expect(await read(lamp, 'constructor')).toEqual([]);
  expect(sent).toEqual([]);
  await read(lamp, 'segment_data');
  await read(fountain, 'device/timer');
  answer = '';
  expect(await read(fountain, 'device/state')).toEqual([]);
  expect(sent.map((request) => `${request.method} ${request.url}`)).toEqual([
    `GET ${url('device/segments')}`,
    `GET ${url('device/timer')}`,
    `GET ${url('device/state')}`,
  ]);
});

it('sends no token to an invalid address, and no request without a token', async () => {
  const astray = 'example.org/?';
  await expect(services.getDevicePingLocal('token', astray)).rejects.toThrow('IP address');
  expect(await services.getDeviceSystemInfo('token', astray)).toMatchObject({ error: expect.any(Error) });
  await expect(write({ ...lamp, accessToken: '' }, 'default', {})).rejects.toThrow('Access token missing');
  await expect(read({ ...lamp, accessToken: '' }, 'segment_data')).rejects.toThrow('Access token missing');
  expect(sent).toEqual([]);
});
