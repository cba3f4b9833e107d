import { expect, it } from 'vitest';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';

it.each([
  [
    'adds the encoded answer as a query',
    {
      baseUrl: 'https://a.example/b',
      queries: { code: 'a&b', source: 'app' },
      url: 'https://a.example/b?code=a%26b&source=app',
    },
  ],
  [
    'adds the answer to an existing query, before the fragment',
    {
      baseUrl: 'https://a.example/b?c=1#d',
      queries: { code: 'e' },
      url: 'https://a.example/b?c=1&code=e#d',
    },
  ],
  [
    'adds an empty query if there is no answer',
    { baseUrl: 'https://a.example/b', queries: undefined, url: 'https://a.example/b?' },
  ],
])('%s', (_, { baseUrl, queries, url }) => {
  expect(buildAlexaLinkingUrl({ baseUrl, queries })).toBe(url);
});
