import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { changes, everyRequest, type Send } from './testing/cloudRequests';
import { createTestApi } from './testing/createTestApi';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(fakeCloud.reset);

it('the terms of use are requested in the phone’s language', async () => {
  fakeCloud.respond.mockResolvedValue({ body: { version: '1', content: 'Terms' } });

  await createTestApi({ language: 'de' }).getTermsOfUse();

  expect(fakeCloud.requests).toMatchObject([
    { url: 'http://cloud/legal/termsOfUse?locale=de', headers: { 'Accept-Language': 'de' } },
  ]);
});

describe('the code of an air filter, which the user scans', () => {
  it.each([
    ['F100-1', 'http://cloud/c/F100-1'],
    ['../auth/profile?x#y', 'http://cloud/c/..%2Fauth%2Fprofile%3Fx%23y'],
    ['%2e%2e', 'http://cloud/c/%252e%252e'],
  ])('can’t lead to another address: %j', async (code, url) => {
    fakeCloud.respond.mockResolvedValue({ body: { success: true } });
    expect(await createTestApi().checkFilterCode(code)).toMatchObject({ success: true });

    expect(fakeCloud.requests).toMatchObject([{ url }]);
  });

  // Even when they are encoded, these codes would change the path of the address.
  it.each(['', '.', '..'])('counts as wrong, without a request, if it is %j', async (code) => {
    expect(await createTestApi().checkFilterCode(code)).toEqual({ success: false });

    expect(fakeCloud.requests).toEqual([]);
  });
});

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response.
it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  fakeCloud.respond.mockResolvedValue({ body: response });

  const { succeeded } = await sendEach(everyRequest);

  expect(succeeded).toEqual([]);
});

describe('a request that changes something, such as a device’s name,', () => {
  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the cloud responds with %s',
    async (response) => {
      fakeCloud.respond.mockResolvedValue({ body: response });

      const { succeeded } = await sendEach(changes);

      expect(succeeded).toEqual([]);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the cloud only responds with "%s"', async (response) => {
    fakeCloud.respond.mockResolvedValue({ body: response });

    const { failed } = await sendEach(changes);

    expect(failed).toEqual([]);
  });
});

describe('if the cloud only responds with "OK"', () => {
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ body: 'OK' }));

  it('a new password counts as accepted', async () => {
    expect(await createTestApi().profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the user gets the name that they have entered', async () => {
    expect(await createTestApi().profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('the deletion of an account fails if the response is a list', async () => {
  fakeCloud.respond.mockResolvedValue({ body: '[]' });

  await expect(createTestApi().profileDelete()).rejects.toThrow('The cloud did not delete the account');
});

it('a device’s refusal is returned, not thrown', async () => {
  fakeCloud.respond.mockResolvedValue({ body: '{"type":"error","error":"No routine slots left"}' });

  expect(await createTestApi().sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await createTestApi().setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('missing values in a weather forecast, which are null, are left out', async () => {
  fakeCloud.respond.mockResolvedValue({
    body: '{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}',
  });

  const { data } = await createTestApi().getWeatherCondition('52.52', '13.41');

  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

/** Sends these requests. Returns which of them succeed, and which fail: they reject, or resolve to an `error`. */
async function sendEach(requests: Record<string, Send>) {
  const api = createTestApi();
  const succeeded: { request: string; result: unknown }[] = [];
  const failed: { request: string; error: unknown }[] = [];
  for (const [request, send] of Object.entries(requests)) {
    const result = await send(api).catch((error: unknown) => ({ error }));
    const error = (result as { error?: unknown } | undefined | null)?.error;
    if (error) failed.push({ request, error });
    else succeeded.push({ request, result });
  }
  return { succeeded, failed };
}
