/*
 * Checks, through the API that `createTestApi` builds, which requests reach the cloud and what the
 * caller gets back. The cloud is replaced by `fakeCloud`, which answers as a test prescribes and
 * records the requests for comparison.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { createTestApi } from './testing/createTestApi';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

// Requests recorded by one test would otherwise show up in the exact lists that the next one
// expects.
beforeEach(fakeCloud.reset);

it('the terms of use are requested in the phone’s language', async () => {
  fakeCloud.respond.mockResolvedValue({ body: { version: '1', content: 'Terms' } });

  await createTestApi({ language: 'de' }).getTermsOfUse();

  expect(fakeCloud.requests).toMatchObject([
    { url: 'http://cloud/legal/termsOfUse?locale=de', headers: { 'Accept-Language': 'de' } },
  ]);
});

it('the user sees an alert if the cloud refuses to report whether the account is linked with Alexa', async () => {
  const showAlert = vi.fn();
  fakeCloud.respond.mockResolvedValue({ status: 404 });

  await createTestApi({ showAlert }).getAlexaLinkingStatus();

  expect(showAlert).toHaveBeenCalledOnce();
});

describe('the code of an air filter, which the user scans', () => {
  // A slash, question mark or hash must stay inside one path segment. The percent sign is encoded
  // too, so `%2e%2e` becomes `%252e%252e` and doesn't turn into two dots when it is decoded once.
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
