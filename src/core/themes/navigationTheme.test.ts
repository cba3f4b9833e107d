import { expect, it } from 'vitest';
import { generateNavigationTheme, getDefaultThemeByDeviceColorScheme, LightTheme } from './navigationTheme';

it('an unknown theme is replaced by the light one', () => {
  expect(generateNavigationTheme(undefined)).toEqual({
    id: '1',
    name: 'Tovra Light',
    dark: false,
    isNavigationAnimationEnable: true,
    colors: LightTheme,
  });
});

it('the colours are copied, so that changing them leaves the theme as it is', () => {
  expect(generateNavigationTheme(undefined).colors).not.toBe(LightTheme);
});

it('a theme can be dark, and switch the animation between screens off', () => {
  const theme = generateNavigationTheme({ id: '3', isDark: true, isNavigationAnimationEnable: false });
  expect(theme).toMatchObject({ id: '3', dark: true, isNavigationAnimationEnable: false });
});

it.each([
  ['dark', 'Tovra Dark', '2'],
  ['light', 'Tovra Light', '1'],
  [undefined, 'Tovra Light', '1'],
] as const)('a phone with the colour scheme "%s" starts with the theme "%s"', (scheme, name, id) => {
  expect(getDefaultThemeByDeviceColorScheme(scheme)).toMatchObject({ name, id });
});
