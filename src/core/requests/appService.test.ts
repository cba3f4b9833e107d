import { beforeEach, expect, it, vi } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import { appService } from './appService';

const requests: HttpRequest[] = [];
/** The status codes of the next responses. After these, the status is 200. A 0 stands for a network error. */
let statuses: number[] = [];
let body: unknown;
/** A server that accepts the request and never responds. */
const silence = ({ timeout }: HttpRequest) =>
  new Promise<never>((_, reject) => timeout && setTimeout(reject, timeout, new Error('timeout')));
let isSilent = false;

vi.mock('#/platform/http', () => ({
  downloadFile: (request: HttpRequest) => silence(request),
  async sendHttp(request: HttpRequest) {
    requests.push(request);
    if (isSilent) return silence(request);
    const status = statuses.shift() ?? 200;
    if (!status) throw new Error('Network Error');
    return { status, headers: {}, body: new TextEncoder().encode(JSON.stringify(body)) };
  },
}));
vi.mock('#/platform/storage', () => ({ openStorage: () => ({ getItem: async () => null }) }));

beforeEach(() => {
  requests.length = 0;
  statuses = [];
  body = {};
  isSilent = false;
});

const id = '@tovra.lighting.cw-ww.e27';

it.each([
  ['a configuration', () => appService.getDeviceConfig(id), `/config/product/${id}`],
  [
    'an id with slashes',
    () => appService.getDeviceConfig('@tovra/e27?x=1'),
    '/config/product/@tovra/e27%3Fx%3D1',
  ],
  [
    'the latest firmware',
    () => appService.getLatestFirmware(id, 'a/b', '2', 'v1.0 #1'),
    '/firmware/%40tovra.lighting.cw-ww.e27/a%2Fb/2?deviceFirmwareVersion=v1.0%20%231',
  ],
  ['an image', () => appService.getFirmwareDetails('7#?'), '/firmware/download/7%23%3F'],
])('requests %s from the cloud', async (_case, call, path) => {
  await call();
  expect(new URL(requests[0]!.url).href).toBe(new URL(requests[0]!.url).origin + path);
});

it.each([
  () => appService.getDeviceConfig('../../auth/profile'),
  () => appService.getLatestFirmware('..', '..', 'healthz'),
  () => appService.getFirmwareList(id, '..'),
])('refuses a text from a device that would lead the request elsewhere', async (call) => {
  await expect(call()).rejects.toThrow('not allowed');
  expect(requests).toEqual([]);
});

it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
  'reads %j as "no firmware", and not as a failure',
  async (answer) => {
    body = answer;
    expect(await appService.getLatestFirmware(id, 'm', '2')).toEqual({});
  },
);

it('distinguishes an unchanged response from a failed request', async () => {
  statuses = [304, 304, 500];
  expect(await appService.getDeviceConfig(id)).toBeUndefined();
  expect(await appService.getTranslations('tovra', 'index.json')).toBeUndefined();
  await expect(appService.getDeviceConfig(id)).rejects.toMatchObject({ answer: { status: 500 } });
});

it('requests the fallback address of a configuration with the same request id', async () => {
  statuses = [404, 200];
  body = { version: '2' };
  expect(await appService.getAppConfig('http://host/de', 'http://host/en')).toEqual(body);
  expect(requests[1]).toMatchObject({ url: 'http://host/en', headers: requests[0]!.headers });
});

it.each([
  ['a picture that a login waits for', () => appService.downloadBackgroundImage('http://host/skin.png', '4')],
  ['a configuration that a device waits for', () => appService.getDeviceConfig(id).catch(() => {})],
  ['the check whether the cloud responds', () => appService.checkInternetConnection()],
])('stops waiting for %s', async (_, ask) => {
  vi.useFakeTimers();
  isSilent = true;
  const isOver = vi.fn();
  void ask().then(isOver);
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(isOver).toHaveBeenCalledOnce();
});

it('reports whether the cloud responds', async () => {
  statuses = [200, 503, 0];
  const answers = [];
  for (const _ of statuses.slice()) answers.push(await appService.checkInternetConnection());
  expect(answers).toEqual([true, false, false]);
});
