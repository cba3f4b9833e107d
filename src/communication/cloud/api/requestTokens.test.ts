import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { changes, createTestApi, requestsToDevice, type Send } from './testing/cloudRequests';

/*
 * Each request contains a user's token, which says whose home it is for. Kim's token is "kim", and Robin's is "robin".
 *
 * Screens and connections to devices keep the API that they were created with. So when Robin logs in, some of them still
 * use an API from before. Whose token it sends depends on the kind of request.
 */

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

/** The token of the user who is logged in. */
let accountToken: string;
/** Creates the API that a new screen or a new connection to a device gets at this moment. */
const createApi = () => createTestApi({ readAccountToken: () => accountToken });
const sentToken = () => fakeCloud.requests.at(-1)!.headers?.Authorization;

beforeEach(() => {
  accountToken = 'kim';
  fakeCloud.reset();
  // A response that suits all kinds of requests.
  const body = { success: true, configuration: {}, accountToken: 'new', version: '1', content: 'Terms' };
  fakeCloud.respond.mockResolvedValue({ body });
});

describe('after Robin’s login, an API from before sends', () => {
  const { updateDevice } = changes;

  it.each([
    [
      'Kim’s token to a lamp if Kim was logged in, because the lamp is in Kim’s home',
      { tokenBefore: 'kim', requests: requestsToDevice, expected: 'Bearer kim' },
    ],
    [
      'Robin’s token to a lamp if nobody was logged in, because the lamp is in Robin’s home',
      { tokenBefore: '', requests: requestsToDevice, expected: 'Bearer robin' },
    ],
    [
      'Kim’s token with a late change if Kim was logged in',
      { tokenBefore: 'kim', requests: { updateDevice }, expected: 'Bearer kim' },
    ],
    [
      'no token with a late change if nobody was logged in, so that the change can’t reach Robin’s home',
      { tokenBefore: '', requests: { updateDevice }, expected: 'Bearer ' },
    ],
  ])('%s', async (_, { tokenBefore, requests, expected }) => {
    accountToken = tokenBefore;
    const apiFromBefore = createApi();
    accountToken = 'robin';

    const otherTokens: { request: string; token: unknown }[] = [];
    for (const [request, send] of Object.entries<Send>(requests)) {
      await send(apiFromBefore);
      if (sentToken() !== expected) otherTokens.push({ request, token: sentToken() });
    }
    expect(otherTokens).toEqual([]);
  });
});

// A login ends with requests for the settings and the profile. The app stores the new token only after them.
describe('while Kim’s token is stored, a request for', () => {
  it.each<[string, { send: Send; expected: string }]>([
    [
      'the settings contains Robin’s token during Robin’s login',
      { send: (api) => api.getSettingsFromCloud('robin'), expected: 'Bearer robin' },
    ],
    [
      'the profile contains Robin’s token during Robin’s login',
      { send: (api) => api.profileGet('robin'), expected: 'Bearer robin' },
    ],
    [
      'the settings contains an empty token if Robin’s is empty, so that Robin can’t get Kim’s settings',
      { send: (api) => api.getSettingsFromCloud(''), expected: 'Bearer ' },
    ],
    // This does no harm: the login has already ended, because the cloud refuses to send settings for an empty token.
    [
      'the profile contains Kim’s token if Robin’s is empty',
      { send: (api) => api.profileGet(''), expected: 'Bearer kim' },
    ],
    [
      'the profile contains Kim’s token if nobody else is logging in',
      { send: (api) => api.profileGet(), expected: 'Bearer kim' },
    ],
  ])('%s', async (_, { send, expected }) => {
    await send(createApi());

    expect(sentToken()).toBe(expected);
  });
});

it.each<[string, Send]>([
  ['a login', (api) => api.profileLogin({ email: 'robin@tovra.example', password: 'password' })],
  ['the terms of use', (api) => api.getTermsOfUse()],
  ['a new password', (api) => api.profileRequestPasswordReset('robin@tovra.example')],
])('a request for %s contains no token, even if Kim is logged in', async (_, send) => {
  await send(createApi());

  expect(fakeCloud.requests).toHaveLength(1);
  expect(sentToken()).toBeUndefined();
});
