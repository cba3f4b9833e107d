import { describe, expect, it } from 'vitest';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';

// The app answers Alexa by opening an address of Alexa's, to which it adds its answer.
describe('Alexa’s address', () => {
  it('gets the encoded answer as its query', () => {
    const url = buildAlexaLinkingUrl({
      baseUrl: 'https://alexa.example/answer',
      queries: { code: 'a&b', state: 'any-state' },
    });

    expect(url).toBe('https://alexa.example/answer?code=a%26b&state=any-state');
  });

  it('gets the answer after its own query, before the fragment', () => {
    const url = buildAlexaLinkingUrl({
      baseUrl: 'https://alexa.example/answer?skill=home#top',
      queries: { code: 'any-code' },
    });

    expect(url).toBe('https://alexa.example/answer?skill=home&code=any-code#top');
  });
});
