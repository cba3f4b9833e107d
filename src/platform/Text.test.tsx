import { Animated, Text, TextInput, View } from 'react-native';
import { beforeEach, describe, expect, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { drawPage, redraw } from './testing/drawPage';

describe('with a font size of 24 px in the browser, instead of 16 px', () => {
  beforeEach(() => {
    document.documentElement.style.fontSize = '24px';
    return () => {
      document.documentElement.style.fontSize = '';
    };
  });

  const style = { fontSize: 10, lineHeight: 12 };

  test('a text is larger', async () => {
    drawPage(<Text style={style}>Lamp</Text>);
    await expectLargerText(page.getByText('Lamp'));
  });

  test('an animated text is larger', async () => {
    drawPage(<Animated.Text style={[style, { opacity: new Animated.Value(1) }]}>Lamp</Animated.Text>);
    await expectLargerText(page.getByText('Lamp'));
  });

  test('the text in a text field is larger', async () => {
    drawPage(<TextInput style={style} accessibilityLabel="Name" />);
    await expectLargerText(page.getByLabelText('Name'));
  });

  async function expectLargerText(text: Locator): Promise<void> {
    await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
    // Browsers can have a minimum font size. The height of the lines has to follow it.
    (text.element() as HTMLElement).style.fontSize = '20px';
    await expect.element(text).toHaveStyle({ lineHeight: '24px' });
  }
});

test.each([
  ['Neue E-Mail-Adresse', ['Neue', 'E-Mail-', 'Adresse']],
  ['Den QR-Code scannen', ['Den', 'QR-Code', 'scannen']],
  ['Sonnenauf- und -untergang', ['Sonnenauf-', 'und', '-untergang']],
  ['Firmware-Version', ['Firmware-', 'Version']],
  ['TV-Hintergrundbeleuchtung', ['TV-', 'Hintergrundbeleuchtung']],
])('"%s" breaks only at sensible hyphens', async (text, lines) => {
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

test('texts can still be changed, added and removed after the browser has translated them', async () => {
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

/** Returns the text of an element, split into its rendered lines. */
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
