import { afterAll, beforeAll, expect, it } from 'vitest';
import { serverTable } from '../scripts/serverTexts.ts';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('loads texts only if there are newer ones, and shows them at once', async () => {
  const { journal, faults } = app.home.cloud;
  const indexes = () => journal.list('GET /translations/index.json').length;
  const tables = () => journal.list('GET /translations/de/translations.json').length;

  const { page, errors, hasStored } = await app.openPhone({ browser: { locale: 'de-AT' } });
  await page.getByText('Willkommen zuhause').waitFor();
  expect(await page.getAttribute('html', 'lang')).toBe('de');
  await expect.poll(() => hasStored('TRANSLATION_UPDATED_AT')).toBe(true);
  expect(tables()).toBe(1);

  await page.reload();
  await page.getByText('Willkommen zuhause').waitFor();
  await expect.poll(indexes).toBe(2);
  await page.waitForTimeout(500);
  expect(tables()).toBe(1);

  const table = { ...serverTable('de'), intro: { step1_headline: 'Schön, dass du da bist' } };
  faults.add({ what: 'GET /translations/index.json', status: 200, body: { updatedAt: 'now' } });
  faults.add({ what: 'GET /translations/de/translations.json', status: 200, body: table });
  await page.reload();
  await page.getByText('Schön, dass du da bist').waitFor();
  expect(tables()).toBe(2);
  expect(errors).toEqual([]);
});

it('has built-in texts and content while the cloud is down, in English on a French phone', async () => {
  await app.home.cloud.unplug();
  const { page, errors } = await app.openPhone({ browser: { locale: 'fr-FR' } });
  await page.getByText('Welcome home').waitFor();
  await page.waitForTimeout(2000); // by now, every request has failed
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  // The browser itself logs the failed live channel. This can't be prevented.
  expect(errors.filter((error) => !error.startsWith('WebSocket connection'))).toEqual([]);
});
