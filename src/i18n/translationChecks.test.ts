import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GermanPhone } from './testing/GermanPhone';

// When the app loads the texts of a language, it asks the server for its current version. One answer is enough until the
// app is started again.

let phone: GermanPhone;
beforeEach(() => {
  phone = new GermanPhone();
});
afterEach(() => void vi.useRealTimers());

it('the app asks only once if it loads several languages together', async () => {
  phone.serverGoesDown();

  await phone.startApp('de', 'en', 'de');

  expect(phone.requests).toEqual(['version']);
  expect(phone.warnings).toBe(1);
});

it('after a failure, the app asks again when it next loads texts, but not within a second', async () => {
  phone.serverGoesDown();
  await phone.startApp();
  phone.serverIsBack();

  phone.passMilliseconds(900);
  await phone.loadTexts('de');
  expect(phone.requests).toEqual(['version']);

  phone.passMilliseconds(200);
  await phone.loadTexts('de');
  expect(phone.requests).toEqual(['version', 'version', 'texts']);
  expect(phone.shownTexts.at(-1)).toBe('new texts');
});

it('after an answer, the app doesn’t ask for newer texts in another language until its next start', async () => {
  await phone.startApp('de');
  expect(phone.requests).toEqual(['version', 'texts']); // the new German texts

  phone.passMilliseconds(5000);
  await phone.loadTexts('en');

  expect(phone.requests).toEqual(['version', 'texts']); // no further ones
  expect(phone.shownTexts.at(-1)).toBe('built-in English texts');
});

it('the app doesn’t ask again while it waits for a slow answer', async () => {
  phone.serverIsSlow();
  await phone.startApp();

  phone.passMilliseconds(5000);
  await phone.loadTexts('de');
  await phone.serverAnswers();

  expect(phone.requests).toEqual(['version', 'texts']);
  expect(phone.shownTexts).toEqual([
    'built-in texts', // at the start
    'built-in texts', // when they were loaded again, still without an answer
    'new texts',
  ]);
});
