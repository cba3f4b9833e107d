import { describe, expect } from 'vitest';
import { serverTable } from '../scripts/serverTexts.ts';
import type { Home } from '../simulated-home/home.ts';
import type { AppUnderTest } from './appUnderTest.ts';
import { it } from './fixtures.ts';

describe('a German phone', () => {
  it('loads the German texts once', async ({ app, home }) => {
    const phone = await openGermanPhone(app);
    expect(await phone.page.getAttribute('html', 'lang')).toBe('de');
    expect(countLoadedTexts(home)).toBe(1);

    await phone.page.reload();
    await phone.expectText('Willkommen zuhause');
    await expect.poll(() => home.cloud.journal.list('GET /translations/index.json')).toHaveLength(2);
    await phone.page.waitForTimeout(500);

    expect(countLoadedTexts(home)).toBe(1);
    expect(phone.errors).toEqual([]);
  });

  it('shows newer texts at its next start', async ({ app, home }) => {
    const { faults } = home.cloud;
    const phone = await openGermanPhone(app);
    const newTexts = { ...serverTable('de'), intro: { step1_headline: 'Schön, dass du da bist' } };
    faults.add({ what: 'GET /translations/index.json', status: 200, body: { updatedAt: 'now' } });
    faults.add({ what: 'GET /translations/de/translations.json', status: 200, body: newTexts });

    await phone.page.reload();

    await phone.expectText('Schön, dass du da bist');
    expect(countLoadedTexts(home)).toBe(2);
    expect(phone.errors).toEqual([]);
  });
});

it('a French phone has built-in English texts while the cloud is down', async ({ app, home }) => {
  await home.cloud.unplug();

  const phone = await app.openPhone({ browser: { locale: 'fr-FR' } });

  await phone.expectText('Welcome home');
  await phone.page.waitForTimeout(2000); // by now, every request has failed
  expect(await phone.alert().count()).toBe(0);
  expect(phone.errors).toEqual([]);
});

/** Opens the app, and waits until it has stored the texts from the cloud. */
async function openGermanPhone(app: AppUnderTest) {
  const phone = await app.openPhone({ browser: { locale: 'de-AT' } });
  await phone.expectText('Willkommen zuhause');
  await expect.poll(() => phone.hasStored('TRANSLATION_UPDATED_AT')).toBe(true);
  return phone;
}

const countLoadedTexts = ({ cloud }: Home) =>
  cloud.journal.list('GET /translations/de/translations.json').length;
