import { expect, test } from 'vitest';
import { openThemedApp } from './testing/openThemedApp';

test('the app shows nothing until it knows which theme the user chose last', async () => {
  const app = await openThemedApp({ lastChoice: 'spooky', storage: 'slow' });
  expect(app.shownThemes).toEqual([]);

  await app.storageAnswers();

  expect(app.shownThemes).toEqual(['spooky']);
  expect(app.isDark()).toBe(true);
});

test('the app turns dark together with the phone if the user hasn’t chosen a theme', async () => {
  const app = await openThemedApp();
  expect(app.getTheme()).toBe('light');

  await app.turnPhoneDark();

  expect(app.getTheme()).toBe('dark');
});

test('the light theme works even if the cloud’s list of themes lacks it', async () => {
  const app = await openThemedApp({ themesInCloud: ['spring'] });

  expect(app.getTheme()).toBe('light');
});

test('the app keeps a theme that the user chooses while the phone turns dark', async () => {
  const app = await openThemedApp();

  app.slowDownStorage();
  await app.turnPhoneDark(); // the app looks up whether the user has chosen a theme
  await app.chooseTheme('winter');
  await app.storageAnswers(); // "no theme", which is no longer true

  expect(app.getTheme()).toBe('winter');
});

test('a chosen theme is stored', async () => {
  const app = await openThemedApp();

  await app.chooseTheme('winter');

  expect(app.getStoredTheme()).toBe('winter');
});

test('the app shows each theme that the user chooses', async () => {
  const app = await openThemedApp();

  // The second time, the styles of a theme come from a cache.
  for (const theme of ['vanteri', 'Euro 2024', 'vanteri', 'Euro 2024'] as const) {
    await app.chooseTheme(theme);
    expect(app.getTheme()).toBe(theme);
  }
});
