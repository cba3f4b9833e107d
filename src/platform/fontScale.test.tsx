import { Animated, Text, TextInput } from 'react-native';
import { beforeAll, describe, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from './testing/drawPage';

// The app reads the browser's font size only once, when it renders its first text. So it has to be set before all tests.
beforeAll(() => {
  document.documentElement.style.fontSize = '24px';
});

describe('with a font size of 24 px in the browser’s settings, instead of 16 px', () => {
  const style = { fontSize: 10, lineHeight: 12 };
  const opacity = new Animated.Value(1);

  describe.each([
    ['a text', { element: <Text style={style}>Lamp</Text> }],
    ['an animated text', { element: <Animated.Text style={[style, { opacity }]}>Lamp</Animated.Text> }],
    ['a text field', { element: <TextInput style={style} placeholder="Lamp" /> }],
  ])('%s', (_, { element }) => {
    const text = page.getByText('Lamp').or(page.getByPlaceholder('Lamp'));

    test('is 1.5 times as large', async () => {
      drawPage(element);

      await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
    });

    test('keeps its line height in proportion if the browser has a minimum font size', async () => {
      drawPage(element);
      await expect.element(text).toBeVisible();

      // A browser with a minimum font size enlarges the text like this.
      const minimum = '20px';
      (text.element() as HTMLElement).style.fontSize = minimum;

      await expect.element(text).toHaveStyle({ lineHeight: '24px' }); // 1.2 times the font size, as in `style`
    });
  });
});
