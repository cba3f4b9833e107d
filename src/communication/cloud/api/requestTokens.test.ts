import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import type { CloudApi } from './createCloudApi';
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
/** Returns the tokens in the requests that the cloud has received since the last call. */
const takeTokens = () => fakeCloud.requests.splice(0).map(({ headers }) => headers?.Authorization);

beforeEach(() => {
  accountToken = 'kim';
  fakeCloud.reset();
  // A response that suits all kinds of requests.
  const body = { success: true, configuration: {}, accountToken: 'new', version: '1', content: 'Terms' };
  fakeCloud.respond.mockResolvedValue({ body });
});

const rename: Send = (api) => api.updateDevice('lamp', { name: 'Reading lamp' });

describe('after Robin’s login, an API that was created while Kim was logged in sends', () => {
  let oldApi: CloudApi;
  beforeEach(() => {
    oldApi = createApi();
    accountToken = 'robin';
  });

  it('Kim’s token with each request', async () => {
    for (const [request, send] of Object.entries<Send>({ ...requestsToDevice, rename })) {
      await send(oldApi);
      expect.soft(takeTokens(), request).toEqual(['Bearer kim']);
    }
  });
});

describe('after Robin’s login, an API that was created while nobody was logged in sends', () => {
  let oldApi: CloudApi;
  beforeEach(() => {
    accountToken = '';
    oldApi = createApi();
    accountToken = 'robin';
  });

  it('Robin’s token with each request to a lamp', async () => {
    for (const [request, send] of Object.entries<Send>(requestsToDevice)) {
      await send(oldApi);
      expect.soft(takeTokens(), request).toEqual(['Bearer robin']);
    }
  });

  it('an empty token with a change, so that the change can’t reach Robin’s home', async () => {
    await rename(oldApi);
    expect(takeTokens()).toEqual(['Bearer ']);
  });
});

// A login ends with requests for the settings and the profile. The app stores the new token only after them.
describe('at the end of Robin’s login, while Kim’s token is still stored,', () => {
  it('the settings and the profile are requested with Robin’s token', async () => {
    await createApi().getSettingsFromCloud('robin');
    await createApi().profileGet('robin');
    expect(takeTokens()).toEqual(['Bearer robin', 'Bearer robin']);
  });

  it('the settings are requested with an empty token if Robin has none, so that Robin can’t get Kim’s', async () => {
    await createApi().getSettingsFromCloud('');
    expect(takeTokens()).toEqual(['Bearer ']);
  });

  // This does no harm: the login has already ended, because the cloud refuses to send settings without a token.
  it('the profile is requested with Kim’s token if Robin has none', async () => {
    await createApi().profileGet('');
    expect(takeTokens()).toEqual(['Bearer kim']);
  });
});

it.each<[string, Send]>([
  ['a login', (api) => api.profileLogin({ email: 'robin@tovra.example', password: 'password' })],
  ['the terms of use', (api) => api.getTermsOfUse()],
  ['a new password', (api) => api.profileRequestPasswordReset('robin@tovra.example')],
])('a request for %s contains no token, even if Kim is logged in', async (_, send) => {
  await send(createApi());
  expect(takeTokens()).toEqual([undefined]);
});
