import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { requestsToDevice, type Send } from './testing/cloudRequests';
import { createTestApi } from './testing/createTestApi';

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

describe('after Robin’s login, an API from before the login sends', () => {
  it.each(Object.entries<Send>(requestsToDevice))(
    'a request to a lamp with Kim’s token, or with Robin’s if nobody was logged in (%s)',
    async (_, send) => {
      expect(await sendAfterRobinsLogin(send, { tokenBefore: 'kim' })).toBe('Bearer kim');
      expect(await sendAfterRobinsLogin(send, { tokenBefore: '' })).toBe('Bearer robin');
    },
  );

  // Without a token, the change can't reach Robin's home.
  it('a change with Kim’s token, or without one if nobody was logged in', async () => {
    const rename: Send = (api) => api.updateDevice('lamp', { name: 'Reading lamp' });
    expect(await sendAfterRobinsLogin(rename, { tokenBefore: 'kim' })).toBe('Bearer kim');
    expect(await sendAfterRobinsLogin(rename, { tokenBefore: '' })).toBe('Bearer ');
  });

  /** Returns the token that the request contains. */
  async function sendAfterRobinsLogin(send: Send, { tokenBefore }: { tokenBefore: string }) {
    accountToken = tokenBefore;
    const apiFromBefore = createApi();
    accountToken = 'robin';
    await send(apiFromBefore);
    return sentToken();
  }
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
