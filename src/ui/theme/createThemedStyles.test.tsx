import { createRoot } from 'react-dom/client';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { themes } from '#/core/themes/themes';
import { renderInKit } from '../kitPage/renderInKit';
import { createThemedStyles, useTheme } from './createThemedStyles';

// The ids of two themes.
const VANTERI = '4';
const EURO_2024 = '8';

const computeStyles = vi.fn(({ text }: { text: string }) => ({ text: { color: text } }));
const sheet = createThemedStyles(computeStyles);

test('styles are computed only once for each theme', async () => {
  for (const themeId of [VANTERI, EURO_2024, VANTERI, EURO_2024]) {
    renderInKit(<StyledText />, themeId);
    const { colors } = themes.find(({ id }) => id === themeId)!;
    await expect.element(page.getByText('Lamp')).toHaveStyle({ color: colors.text });
  }

  expect(computeStyles).toHaveBeenCalledTimes(2);
});

test('a component with an unknown theme fails with an error that names the theme', async () => {
  const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
  const onUncaughtError = vi.fn();

  // React reports uncaught errors to the root that renders the component.
  createRoot(document.createElement('div'), { onUncaughtError }).render(<ComponentWithUnknownTheme />);

  await vi.waitFor(() => expect(onUncaughtError).toHaveBeenCalled());
  expect(onUncaughtError.mock.lastCall![0]).toMatchObject({ message: 'Theme not defined: unknown' });
  logError.mockRestore();
});

function StyledText() {
  const [styles] = useTheme(sheet);
  return <Text style={styles.text}>Lamp</Text>;
}

function ComponentWithUnknownTheme() {
  useTheme(sheet, 'unknown');
  return null;
}
