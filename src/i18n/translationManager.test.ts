import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GermanPhone } from './testing/GermanPhone';

// The app shows the texts that it has, without waiting for the server. In the background, it downloads newer ones.

let phone: GermanPhone;
beforeEach(() => {
  phone = new GermanPhone();
});
afterEach(() => void vi.useRealTimers());

it('stored texts aren’t downloaded again if the server has the same version', async () => {
  phone.hasStored('old texts', { version: 'current' });

  await phone.startApp();

  expect(phone.shownTexts).toEqual(['old texts']);
  expect(phone.requests).toEqual(['version']);
  expect(phone.warnings).toBe(0);
});

it.each(['old', 'missing', 'damaged'] as const)(
  'stored texts are shown until new ones are downloaded if their version is %s',
  async (version) => {
    phone.hasStored('old texts', { version });

    await phone.startApp();

    expect(phone.shownTexts).toEqual(['old texts', 'new texts']);
    expect(phone.getStored()).toEqual({ texts: 'new texts', version: 'current' });
    expect(phone.warnings).toBe(0);
  },
);

it.each(['nothing', 'damaged texts', 'a language without texts', 'English texts'] as const)(
  'built-in texts are shown until new ones are downloaded if the phone has stored %s',
  async (content) => {
    phone.hasStored(content, { version: 'current' });

    await phone.startApp();

    expect(phone.shownTexts).toEqual(['built-in texts', 'new texts']);
    expect(phone.getStored()).toEqual({ texts: 'new texts', version: 'current' });
    expect(phone.warnings).toBe(0);
  },
);

it('downloaded texts are shown at once after a restart', async () => {
  await phone.startApp();
  expect(phone.shownTexts).toEqual(['built-in texts', 'new texts']);

  await phone.startApp();

  expect(phone.shownTexts).toEqual(['new texts']);
  expect(phone.requests).toEqual(['version']);
});

it.each([['<html>'], [undefined], [[]]])(
  'stored texts are kept if the server sends %j in place of new ones',
  async (response) => {
    phone.hasStored('old texts', { version: 'old' });
    phone.serverSends(response);

    await phone.startApp();

    expect(phone.shownTexts).toEqual(['old texts']);
    expect(phone.getStored()).toEqual({ texts: 'old texts', version: 'old' });
    expect(phone.warnings).toBe(1);
  },
);
