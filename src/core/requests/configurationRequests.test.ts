/*
 * Checks how appService fetches product configurations, the app's own configuration and texts. A
 * request ends in the mocked sendHttp, which records it in fakeCloud.requests and answers with
 * what fakeCloud.respond returns. A test that needs a special response therefore sets it before
 * the call, and compares the result or the recorded requests afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

// The app downloads its own configuration, that of each product, and its texts.

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

// The fake is shared by the tests of this file, so requests and mocked responses of one test would
// otherwise show up in the next.
beforeEach(() => fakeCloud.reset());

const LAMP = '@tovra.lighting.cw-ww.e27';

describe('the request for a product’s configuration', () => {
  // The cloud expects "@" and "/" as they are.
  it('has the product’s id in its address, encoded except for "@" and "/"', async () => {
    await appService.getDeviceConfig('@tovra/e27?x=1');
    expect(fakeCloud.requests).toMatchObject([
      { url: `${ApiEndpoint.production}/config/product/@tovra/e27%3Fx%3D1` },
    ]);
  });

  it('isn’t sent if the product’s id would lead to another address', async () => {
    // Appended to "/config/product/", the two ".." would cancel both folders and lead to
    // "/auth/profile".
    await expect(appService.getDeviceConfig('../../auth/profile')).rejects.toThrow('not allowed');
    expect(fakeCloud.requests).toEqual([]);
  });

  it('fails if the cloud responds with an error', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500 });
    await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
  });
});

describe('if the cloud responds with "not modified"', () => {
  // Vitest calls a function that beforeEach returns as a cleanup. mockResolvedValue returns the
  // mock, which is a function, so void discards it.
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ status: 304 }));

  it('the request for a configuration returns undefined', async () => {
    expect(await appService.getDeviceConfig(LAMP)).toBeUndefined();
  });

  it('the request for texts returns undefined', async () => {
    expect(await appService.getTranslations('tovra', 'index.json')).toBeUndefined();
  });
});

describe('if the app’s configuration is missing in the user’s language', () => {
  const GERMAN = 'http://host/de';
  const ENGLISH = 'http://host/en';
  beforeEach(() => {
    fakeCloud.respond.mockImplementation(async ({ url }) =>
      url === ENGLISH ? { body: { version: '2' } } : { status: 404 },
    );
  });

  it('the English one is used', async () => {
    expect(await appService.getAppConfig(GERMAN, ENGLISH)).toEqual({ version: '2' });
    expect(fakeCloud.requests).toMatchObject([{ url: GERMAN }, { url: ENGLISH }]);
  });

  it('both requests have the same id, by which the cloud’s log can match them', async () => {
    await appService.getAppConfig(GERMAN, ENGLISH);
    const [first, second] = fakeCloud.requests;
    // Two requests that both lack the id would pass the comparison below as well.
    expect(first!.headers).toHaveProperty('X-Request-Id');
    expect(second!.headers).toEqual(first!.headers);
  });
});
