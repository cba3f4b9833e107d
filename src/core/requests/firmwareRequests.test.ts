/*
 * Checks the addresses that appService builds for firmware requests, and what it returns if there
 * is no firmware. The calls reach fakeCloud instead of the network, which records each request for
 * the comparison.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

// The app asks the cloud for new firmware. Devices report the ids in these requests, so the ids can contain anything.

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

beforeEach(() => fakeCloud.reset());

const LAMP = '@tovra.lighting.cw-ww.e27';
const MANUFACTURER = 'tovra';
const HARDWARE = '2';

describe('the ids in the address of a request are encoded', () => {
  it('for the latest firmware', async () => {
    // Each id has to fill exactly one segment, so "@" and "/" are encoded here, too. With a plain
    // slash, "a/b" would become two segments and push the "2" one place further.
    await appService.getLatestFirmware(LAMP, 'a/b', HARDWARE, 'v1.0 #1');
    const path = '/firmware/%40tovra.lighting.cw-ww.e27/a%2Fb/2?deviceFirmwareVersion=v1.0%20%231';
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it('for a firmware image', async () => {
    await appService.getFirmwareDetails('7#?');
    const path = '/firmware/download/7%23%3F';
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });
});

// The rows hold functions, since direct calls would already run while the tests are collected,
// before beforeEach has reset the fake.
it.each([
  ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')], // would lead to "/healthz"
  ['a list of firmware', () => appService.getFirmwareList(LAMP, '..')],
])('a request for %s isn’t sent if an id would lead to another address', async (_, send) => {
  await expect(send()).rejects.toThrow('not allowed');
  expect(fakeCloud.requests).toEqual([]);
});

it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
  'the latest firmware is empty if the cloud has none and responds with %j',
  async (body) => {
    fakeCloud.respond.mockResolvedValue({ body });
    // toEqual treats an undefined field as absent, but not a null one, so the nulls of the second
    // body must not reach the caller.
    expect(await appService.getLatestFirmware(LAMP, MANUFACTURER, HARDWARE)).toEqual({});
  },
);
