import { StyleSheet } from 'react-native';
import { makeReadable, type ReadableColors } from '#/core/themes/readableColors';
import type { AppTheme } from '#/core/themes/themes';
import { type Appearance, useAppearance } from './appearance';

// biome-ignore lint/suspicious/noExplicitAny: this is how the toolkit itself infers the names of styles
type AnyStyles = StyleSheet.NamedStyles<any>;

export interface ThemedSheet<Styles> {
  appearanceProvider: () => Appearance;
  fn: (theme: ReadableColors) => Styles;
}

/** Wraps a style function, so that it runs only once for each set of colours, and not at every render. */
function cacheByTheme<Styles extends AnyStyles>(fn: (theme: ReadableColors) => Styles) {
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

/** Returns a function that creates style sheets. Their colours come from the given hook. */
export const registerThemes =
  (appearanceProvider: () => Appearance) =>
  <Styles extends StyleSheet.NamedStyles<Styles> | AnyStyles>(
    fn: (theme: ReadableColors) => Styles & AnyStyles,
  ): ThemedSheet<Styles> => ({ appearanceProvider, fn: cacheByTheme(fn) });

/** Creates a module's style sheet from the theme's colours. Call this once, when the module is loaded. */
export const createThemedStyles = registerThemes(useAppearance);

/** An empty style sheet, for components that only need the theme's colours. */
export const defaultStyleSheetFactory = createThemedStyles(() => ({}));

/**
 * Returns the styles and colours of a theme, which is the selected one by default. The third value is always the
 * selected theme.
 */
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
