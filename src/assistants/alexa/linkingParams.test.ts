import { expect, it, vi } from 'vitest';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';
import { detectSchema } from './linkingParams';

vi.mock('#/core/environment', () => ({ ALEXA_REDIRECT_ORIGINS: ['https://alexa.example'] }));

const state = 's';
const request = {
  client_id: 'alexa',
  redirect_uri: 'https://alexa.example/back?a=1',
  response_type: 'code',
  scope: 'smarthome',
  state,
};
const refusal = { error: 'access_denied#', error_description: 'Access not permitted.', state };

it.each([
  ['linkingReqFromAlexaAppParamsSchema', request],
  ['linkingReqCancelledSchema', refusal],
  ['lwaFallbackConsentSchema', { code: 'c', scope: 'alexa::skills:account_linking', state }],
  ['linkingConsentInAlexaAppSchema', { code: 'c', state }],
  [null, { ...request, redirect_uri: 'https://alexa.example.evil.example/back' }],
  [null, { ...request, redirect_uri: 'https://alexa.example@evil.example/back' }],
  [null, { ...request, redirect_uri: 'http://alexa.example/back' }],
  [null, { ...request, redirect_uri: 'blob:https://alexa.example/back' }],
  [null, { ...request, scope: 'smarthome ' }],
  [null, { ...request, extra: '1' }],
  [null, { ...refusal, error_description: 'No.' }],
  [null, { code: '', state }],
])('finds %s in %j', (schema, params) => {
  expect(detectSchema(params)).toBe(schema);
});

it.each([
  ['https://a.example/b', { code: 'a&b', source: 'app' }, 'https://a.example/b?code=a%26b&source=app'],
  ['https://a.example/b?c=1#d', { code: 'e' }, 'https://a.example/b?c=1&code=e#d'],
  ['https://a.example/b', undefined, 'https://a.example/b?'],
])('adds the answer to the query of %s', (baseUrl, queries, url) => {
  expect(buildAlexaLinkingUrl({ baseUrl, queries })).toBe(url);
});
