import { expect, test } from 'vitest';
import { generateNavigationTheme, getDefaultThemeByDeviceColorScheme, LightTheme } from './navigationTheme';

test('an unknown theme becomes the light one', () => {
  const theme = generateNavigationTheme(undefined);
  expect(theme).toEqual({
    id: '1',
    name: 'Tovra Light',
    dark: false,
    isNavigationAnimationEnable: true,
    colors: LightTheme,
  });
  expect(theme.colors).not.toBe(LightTheme);
});

test('a theme without animations keeps them off', () => {
  const theme = generateNavigationTheme({ id: '3', isDark: true, isNavigationAnimationEnable: false });
  expect(theme).toMatchObject({ id: '3', dark: true, isNavigationAnimationEnable: false });
});

test.each([
  ['dark', '2'],
  ['light', '1'],
  [undefined, '1'],
] as const)('a phone that prefers %s starts with theme %s', (scheme, id) => {
  expect(getDefaultThemeByDeviceColorScheme(scheme).id).toBe(id);
});
