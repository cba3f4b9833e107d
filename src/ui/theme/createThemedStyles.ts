import { StyleSheet } from 'react-native';
import { makeReadable, type ReadableColors } from '#/core/themes/readableColors';
import type { AppTheme } from '#/core/themes/themes';
import { type Appearance, useAppearance } from './appearance';

// biome-ignore lint/suspicious/noExplicitAny: the toolkit's own way to infer a sheet's style names
type AnyStyles = StyleSheet.NamedStyles<any>;

export interface ThemedSheet<Styles> {
  appearanceProvider: () => Appearance;
  fn: (theme: ReadableColors) => Styles;
}

/** Works a sheet out once for each colours record, not at every drawing. */
function oncePerTheme<Styles extends AnyStyles>(fn: (theme: ReadableColors) => Styles) {
  const sheets = new WeakMap<ReadableColors, Styles>();
  return (theme: ReadableColors): Styles => {
    let sheet = sheets.get(theme);
    if (!sheet) {
      sheet = StyleSheet.create(fn(theme)) as Styles;
      sheets.set(theme, sheet);
    }
    return sheet;
  };
}

/** Makes the style factory whose sheets follow the given appearance. */
export const registerThemes =
  (appearanceProvider: () => Appearance) =>
  <Styles extends StyleSheet.NamedStyles<Styles> | AnyStyles>(
    fn: (theme: ReadableColors) => Styles & AnyStyles,
  ): ThemedSheet<Styles> => ({ appearanceProvider, fn: oncePerTheme(fn) });

/** Declares a module's styles once, at load, as a function of the theme. */
export const createThemedStyles = registerThemes(useAppearance);

/** For components that need only the theme's colours. */
export const defaultStyleSheetFactory = createThemedStyles(() => ({}));

/** The sheet's styles, the colours and the theme record; a given theme id replaces the selected one. */
export function useTheme<Styles>(
  sheet: ThemedSheet<Styles>,
  themeId?: string,
): [styles: Styles, colors: ReadableColors, selectedTheme: AppTheme] {
  const { selectedTheme, themes } = sheet.appearanceProvider();
  const id = themeId ?? selectedTheme.id;
  const theme = themes[id];
  if (!theme) throw new Error(`Theme not defined: ${id}`);
  const colors = makeReadable(theme);
  return [sheet.fn(colors), colors, selectedTheme];
}
