/*
 * Checks which deep link parameters count as a message from Alexa. Four valid sets must give the
 * name of their schema. The others each change one parameter of a valid set and must give null, so
 * a failure points to a single rule.
 */
import { expect, it, vi } from 'vitest';
import { detectSchema, type LinkingParams } from './linkingParams';

// Vitest moves this call above the imports, so linkingParams already sees this one origin when it
// loads.
vi.mock('#/core/environment', () => ({ ALEXA_REDIRECT_ORIGINS: ['https://alexa.example'] }));

/**
 * The address has a path and a query, although only its origin is compared.
 */
const request = {
  client_id: 'alexa',
  redirect_uri: 'https://alexa.example/back?a=1',
  response_type: 'code',
  scope: 'smarthome',
  state: 'any-state',
};
const refusal = {
  error: 'access_denied#', // Alexa sometimes adds this "#"
  error_description: 'Access not permitted.',
  state: 'any-state',
};
const consent = { code: 'any-code', state: 'any-state' };
/**
 * Differs from the consent in the app by its scope alone. The schemas are strict, so neither
 * accepts the other's parameters.
 */
const webConsent = { ...consent, scope: 'alexa::skills:account_linking' };

it.each<[string, { params: object; schema: LinkingParams['schema'] }]>([
  ['a request to link the account', { params: request, schema: 'linkingReqFromAlexaAppParamsSchema' }],
  ['a refusal by the user', { params: refusal, schema: 'linkingReqCancelledSchema' }],
  ['a consent on the web', { params: webConsent, schema: 'lwaFallbackConsentSchema' }],
  ['a consent in the Alexa app', { params: consent, schema: 'linkingConsentInAlexaAppSchema' }],
])('a link from Alexa is recognised as %s', (_, { params, schema }) => {
  expect(detectSchema(params)).toBe(schema);
});

// A blob address reports the origin of the address inside it, so comparing origins would accept
// it; the check of the protocol rejects it. In the address with "@", the part before that sign is
// a user name, and the host is what follows.
it.each([
  ['leads to a similar host', { ...request, redirect_uri: 'https://alexa.example.evil.example/back' }],
  ['has Alexa only as a user name', { ...request, redirect_uri: 'https://alexa.example@evil.example/back' }],
  ['is not encrypted', { ...request, redirect_uri: 'http://alexa.example/back' }],
  ['leads to a blob', { ...request, redirect_uri: 'blob:https://alexa.example/back' }],
  ['has another scope', { ...request, scope: 'smarthome ' }],
  ['has an unknown parameter', { ...request, extra: '1' }],
  ['has another description of the refusal', { ...refusal, error_description: 'No.' }],
  ['has an empty code', { ...consent, code: '' }],
])('a link is ignored if it %s', (_, params) => {
  expect(detectSchema(params)).toBeNull();
});
