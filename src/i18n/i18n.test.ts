import { describe, expect, it } from 'vitest';
import { storedTexts } from '#/core/testing/fakeStorage';
import { tableOf } from './tables';
import { startI18n, startI18nWithoutWaiting } from './testing/startI18n';

describe('the app’s language', () => {
  it('is the first one of the phone', async () => {
    const i18n = await startI18n(['de-AT', 'en']);
    expect(i18n.language).toBe('de');
    expect(i18n.t('common:yes')).toBe('Ja');
  });

  it.each([
    ['the app has no texts in the phone’s first language', ['fr', 'de']],
    ['the phone has no language', []],
  ])('is English if %s', async (_, phoneLanguages) => {
    const i18n = await startI18n(phoneLanguages);
    expect(i18n.language).toBe('en');
    expect(i18n.t('common:yes')).toBe('Yes');
  });

  it('is stored when the user changes it', async () => {
    const i18n = await startI18n(['en']);
    await i18n.changeLanguage('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(storedTexts.get('tovra-locale')).toBe('de');
  });
});

it('the first screen has its texts at once, before anything is loaded', async () => {
  const i18n = await startI18nWithoutWaiting(['de']);
  expect(i18n.t('common:yes')).toBe('Ja');
});

describe('a text', () => {
  it('is found by its path in the tree of texts', async () => {
    const i18n = await startI18n(['en']);
    expect(i18n.t('error:userFriendly:title')).toBe('Houston, we got a problem');
  });

  it('is also found with a prefix such as "setting.", which makes no difference', async () => {
    const i18n = await startI18n(['en']);
    expect(i18n.t('common:no')).toBe('No');
    expect(i18n.t('setting.common:no')).toBe('No');
  });

  it('is that of the first key that has one', async () => {
    const i18n = await startI18n(['en']);
    const missing = 'error:415:title';
    expect(i18n.t([missing, 'error:default:title'])).toBe('An unknow Error occurred'); // the app spells it like this
  });

  it('contains inserted values as they are', async () => {
    const i18n = await startI18n(['en']);
    const deviceName = 'A&B <1>';
    expect(i18n.t('vacuum:commands:find:with_device', { deviceName })).toBe('Find A&B <1>');
  });

  it('contains an inserted date without its time', async () => {
    const i18n = await startI18n(['en']);
    const date = new Date(2024, 6, 3, 14);
    const text = i18n.t('setting:last_update_device', { date });
    expect(text).toBe(`Last update: ${date.toLocaleDateString()}`);
  });

  it('can contain a dash in place of a date', async () => {
    const i18n = await startI18n(['en']);
    expect(i18n.t('setting:last_update_device', { date: '-' })).toBe('Last update: -');
  });

  it('is empty if it is neither built in nor downloaded', async () => {
    const i18n = await startI18n(['en']);
    expect(i18n.t('common:redeem_now')).toBe('');
  });

  it('is empty if it is built in as an empty text', async () => {
    const i18n = await startI18n(['en']);
    expect(i18n.t('onboarding:reset_device_step_1')).toBe('');
  });
});

it('the built-in texts for a language without translations are English', () => {
  const french = 'fr' as 'de'; // the types only allow the languages that the app has
  const builtInTexts = { common: { yes: ['Yes', 'Ja'] } } as const; // in English and German
  expect(tableOf(builtInTexts, french)).toEqual({ common: { yes: 'Yes' } });
});
