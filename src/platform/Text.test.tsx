import { Animated, Text, TextInput, View } from 'react-native';
import { beforeAll, describe, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage, redraw } from './testing/drawPage';

// The app reads the size only once, when it renders its first text, so it applies to all tests of this file.
beforeAll(() => {
  document.documentElement.style.fontSize = '24px';
});

describe('with a font size of 24 px in the browser’s settings, instead of 16 px', () => {
  const style = { fontSize: 10, lineHeight: 12 };
  const opacity = new Animated.Value(1);

  describe.each([
    ['a text', { drawn: <Text style={style}>Lamp</Text> }],
    ['an animated text', { drawn: <Animated.Text style={[style, { opacity }]}>Lamp</Animated.Text> }],
    ['a text field', { drawn: <TextInput style={style} placeholder="Lamp" /> }],
  ])('%s', (_, { drawn }) => {
    const text = page.getByText('Lamp').or(page.getByPlaceholder('Lamp'));

    test('is 1.5 times as large', async () => {
      drawPage(drawn);

      await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
    });

    test('keeps its line height in proportion if the browser has a minimum font size', async () => {
      drawPage(drawn);
      await expect.element(text).toBeVisible();

      // A browser with a minimum font size enlarges the text like this.
      const minimum = '20px';
      (text.element() as HTMLElement).style.fontSize = minimum;

      await expect.element(text).toHaveStyle({ lineHeight: '24px' }); // 1.2 times the font size, as in `style`
    });
  });
});

// Every text is in a narrow box, so that it breaks wherever it can. One or two letters, like "E" or "QR", stay in the same
// line as the next word, unless that is very long.
test.each([
  ['Firmware-Version', ['Firmware-', 'Version']],
  ['Neue E-Mail-Adresse', ['Neue', 'E-Mail-', 'Adresse']],
  ['Den QR-Code scannen', ['Den', 'QR-Code', 'scannen']],
  ['Sonnenauf- und -untergang', ['Sonnenauf-', 'und', '-untergang']],
  ['TV-Hintergrundbeleuchtung', ['TV-', 'Hintergrundbeleuchtung']], // the next word is very long
])('"%s" breaks at the hyphens of long words, but not of short ones', async (text, lines) => {
  drawPage(
    <View style={{ width: 10 }}>
      <Text style={{ fontSize: 16, lineHeight: 20, overflowWrap: 'normal' } as object} numberOfLines={9}>
        {text}
      </Text>
    </View>,
  );
  const element = page.getByText(text, { exact: true });
  await expect.element(element).toBeVisible();

  expect(readLines(element.element())).toEqual(lines);
});

// A translation replaces the text nodes of the page, so React could fail to find them when the texts change.
test('after the browser has translated a page, its texts can still change, appear and disappear', async () => {
  /** Draws "1 QR-Code", or a longer text such as "Your 2 QR-Codes are here". */
  const draw = (count: number) => (
    <Text testID="text">
      {count > 1 && 'Your '}
      <Text>
        {count} QR-Code{count > 1 && 's'}
      </Text>
      {count > 1 && ' are here'}
    </Text>
  );
  const text = page.getByTestId('text');
  drawPage(draw(2));
  await expect.element(text).toHaveTextContent('Your 2 QR-Codes are here');

  translate(text.element());
  redraw(draw(3));
  await expect.element(text).toHaveTextContent('Your 3 QR-Codes are here');

  translate(text.element());
  redraw(draw(1));
  await expect.element(text).toHaveTextContent('1 QR-Code');

  translate(text.element());
  redraw(draw(2));
  await expect.element(text).toHaveTextContent('Your 2 QR-Codes are here');
});

/** Wraps each text in a new element, as browsers do when they translate a page. */
function translate(element: Element) {
  for (const child of [...element.childNodes]) {
    if (child instanceof Element) translate(child);
    else {
      const translated = document.createElement('font');
      child.replaceWith(translated);
      translated.append(child.textContent!);
    }
  }
}

/** Returns the text of an element, split into its rendered lines: letters at the same height are in the same line. */
function readLines(element: Element): string[] {
  const lines = new Map<number, string>();
  const letters = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (letters.nextNode()) {
    const range = document.createRange();
    for (const [index, letter] of [...letters.currentNode.textContent!].entries()) {
      range.setStart(letters.currentNode, index);
      range.setEnd(letters.currentNode, index + 1);
      const { top } = range.getBoundingClientRect();
      lines.set(top, (lines.get(top) ?? '') + letter);
    }
  }
  return [...lines.values()].map((line) => line.trim());
}
