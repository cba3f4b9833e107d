import { expect, it } from 'vitest';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';

// The app answers Alexa by opening an address of Alexa's, to which it adds its answer.
it.each([
  [
    'gets the encoded answer as its query',
    {
      baseUrl: 'https://a.example/b',
      queries: { code: 'a&b', source: 'app' },
      url: 'https://a.example/b?code=a%26b&source=app',
    },
  ],
  [
    'gets the answer after its own query, before the fragment',
    {
      baseUrl: 'https://a.example/b?c=1#d',
      queries: { code: 'e' },
      url: 'https://a.example/b?c=1&code=e#d',
    },
  ],
])('Alexa’s address %s', (_, { baseUrl, queries, url }) => {
  expect(buildAlexaLinkingUrl({ baseUrl, queries })).toBe(url);
});
