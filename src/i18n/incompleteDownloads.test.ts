import { expect, it } from 'vitest';
import { type Downloads, startI18n } from './testing/startI18n';

/*
 * The app has built-in texts, and downloads newer ones. If a text is missing in the download, the app uses the phone's
 * language, even if the user has chosen another one.
 */

it('the built-in texts complete a download', async () => {
  const i18n = await startI18n(['de'], { de: { common: { yes: 'Jawohl' } } });

  expect(i18n.t('common:yes')).toBe('Jawohl');
  expect(i18n.t('common:no')).toBe('Nein');
});

it('a text that is missing in English is shown in German on a German phone', async () => {
  const i18n = await startI18n(['de'], { en: { common: { yes: 'Sure' } } });

  await i18n.changeLanguage('en');

  expect(i18n.t('common:yes')).toBe('Sure');
  expect(i18n.t('common:no')).toBe('Nein');
});

it('a new download replaces all texts of the last one', async () => {
  const downloads: Downloads = { en: { common: { yes: 'Yes', no: 'No' }, home: { title: 'Home' } } };
  const i18n = await startI18n(['de'], downloads);
  await i18n.changeLanguage('en');
  expect(i18n.t('common:no')).toBe('No');

  downloads.en = { common: { yes: 'Sure' } };
  await i18n.reloadResources();

  expect(i18n.t('common:yes')).toBe('Sure');
  expect(i18n.t('common:no')).toBe('Nein');
  expect(i18n.t('home:title')).toBe('Zuhause');
});
