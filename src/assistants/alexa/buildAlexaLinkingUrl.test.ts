import { describe, expect, it } from 'vitest';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';

// The app answers Alexa by opening an address of Alexa's, to which it adds its answer.
describe('Alexa’s address', () => {
  it('gets the encoded answer as its query', () => {
    const url = buildAlexaLinkingUrl({
      baseUrl: 'https://a.example/b',
      queries: { code: 'a&b', state: 'c' },
    });
    expect(url).toBe('https://a.example/b?code=a%26b&state=c');
  });

  it('gets the answer after its own query, before the fragment', () => {
    const url = buildAlexaLinkingUrl({ baseUrl: 'https://a.example/b?c=1#d', queries: { code: 'e' } });
    expect(url).toBe('https://a.example/b?c=1&code=e#d');
  });
});
