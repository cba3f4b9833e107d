import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { changes, everyRequest, type Send } from './testing/cloudRequests';
import { createTestApi } from './testing/createTestApi';

// These tests check which responses of the cloud count as a success.

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(fakeCloud.reset);

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response.
it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  fakeCloud.respond.mockResolvedValue({ body: response });

  const { succeeded } = await sendEach(everyRequest);

  // `sendBatchCommand` fails, too, but it resolves to undefined instead of rejecting.
  expect(succeeded).toEqual([{ request: 'sendBatchCommand', result: undefined }]);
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

describe.each(['OK', '', 'null'])('if the cloud only responds with "%s"', (body) => {
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ body }));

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
