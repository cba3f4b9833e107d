/*
 * Checks that `useTheme` reuses computed styles, and that it rejects a theme it doesn't know. The
 * style function is a mock wrapped by `createThemedStyles`, so its number of calls shows how often
 * the cache had no styles for a theme. The sheet is created once for the module, because each
 * sheet has a cache of its own.
 */
import { createRoot } from 'react-dom/client';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { themes } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { renderInKit } from '../kitPage/renderInKit';
import { createThemedStyles, useTheme } from './createThemedStyles';

const computeStyles = vi.fn(({ text }: { text: string }) => ({ text: { color: text } }));
const sheet = createThemedStyles(computeStyles);

test('styles are computed only once for each theme', async () => {
  const { TOVRA_LIGHT, TOVRA_DARK } = ThemeVariants;

  // Each theme comes up twice, with the other one in between. A cache that kept only the latest
  // theme would compute four times instead of two.
  for (const themeId of [TOVRA_LIGHT, TOVRA_DARK, TOVRA_LIGHT, TOVRA_DARK]) {
    renderInKit(<StyledText />, themeId);
    const { colors } = themes.find(({ id }) => id === themeId)!;
    await expect.element(page.getByText('Lamp')).toHaveStyle({ color: colors.text });
  }

  expect(computeStyles).toHaveBeenCalledTimes(2);
});

test('a component with an unknown theme fails with an error that names the theme', async () => {
  const onUncaughtError = vi.fn();

  // React reports uncaught errors to the root that renders the component.
  createRoot(document.createElement('div'), { onUncaughtError }).render(<ComponentWithUnknownTheme />);

  // Rendering isn't finished when `render` returns, so the mock is polled, and `lastCall` is
  // undefined until the error arrives.
  await expect
    .poll(() => onUncaughtError.mock.lastCall?.[0])
    .toEqual(new Error('Theme not defined: unknown'));
});

function StyledText() {
  const [styles] = useTheme(sheet);
  return <Text style={styles.text}>Lamp</Text>;
}

function ComponentWithUnknownTheme() {
  // An explicit id takes precedence over the selected theme, so the lookup finds no colours and
  // throws during the render.
  useTheme(sheet, 'unknown');
  return null;
}
