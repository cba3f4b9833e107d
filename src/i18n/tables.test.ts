import { expect, it } from 'vitest';
import { tableOf } from './tables';

it('the built-in texts for a language without translations are English', () => {
  const french = 'fr' as 'de'; // the types only allow the languages that the app has
  const builtInTexts = { common: { yes: ['Yes', 'Ja'] } } as const; // in English and German
  expect(tableOf(builtInTexts, french)).toEqual({ common: { yes: 'Yes' } });
});
