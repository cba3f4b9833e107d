import { describe, expect } from 'vitest';
import { serverTable } from '../scripts/serverTexts.ts';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// At each start, the app asks the cloud when its texts last changed, and loads them only if they are new.

describe('a German phone', () => {
  const german = { page: { locale: 'de-AT' } };

  it('loads the German texts only once', async ({ home, openNewPhone }) => {
    const phone = await openNewPhone(german);
    await untilTextsAreStored(phone);
    expect(await phone.page.getAttribute('html', 'lang')).toBe('de');
    expect(countLoadedTexts(home)).toBe(1);
    home.cloud.journal.clear();

    await phone.page.reload();
    await home.cloud.journal.waitFor(({ what }) => what === 'GET /translations/index.json');
    await phone.expectText('Willkommen zuhause');
    await phone.page.waitForTimeout(500); // the app would load the texts right after its question

    expect(countLoadedTexts(home)).toBe(0);
  });

  it('shows newer texts at its next start', async ({ home, openNewPhone }) => {
    const phone = await openNewPhone(german);
    await untilTextsAreStored(phone);
    answerWithNewTexts(home, { intro: { step1_headline: 'Schön, dass du da bist' } });
    home.cloud.journal.clear();

    await phone.page.reload();

    await phone.expectText('Schön, dass du da bist');
    expect(countLoadedTexts(home)).toBe(1);
  });
});

// There are no French texts.
it('a French phone shows the built-in English texts while the cloud is down', async ({
  home,
  openNewPhone,
}) => {
  await home.cloud.unplug();

  const phone = await openNewPhone({ page: { locale: 'fr-FR' } });

  await phone.expectText('Welcome home');
  await phone.page.waitForTimeout(2000); // by now, every request has failed
  expect(await phone.alert().count()).toBe(0);
});

/** Waits until the phone shows and has stored the German texts from the cloud. */
async function untilTextsAreStored(phone: OpenPhone) {
  await phone.expectText('Willkommen zuhause');
  await expect.poll(() => phone.hasStored('TRANSLATION_UPDATED_AT')).toBe(true);
}

const countLoadedTexts = ({ cloud }: Home) =>
  cloud.journal.list('GET /translations/de/translations.json').length;

/** Lets the cloud say that its texts have just changed, and send German texts with these changes. */
function answerWithNewTexts({ cloud: { faults } }: Home, changes: object) {
  faults.add({ what: 'GET /translations/index.json', status: 200, body: { updatedAt: 'now' } });
  const body = { ...serverTable('de'), ...changes };
  faults.add({ what: 'GET /translations/de/translations.json', status: 200, body });
}
