import { Animated, Text, TextInput, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage, redraw } from './testing/drawPage';

test('texts follow the font size that the user has set in the browser', async () => {
  document.documentElement.style.fontSize = '24px';
  const style = { fontSize: 10, lineHeight: 12 };
  drawPage(
    <>
      <Text style={style}>plain</Text>
      <Animated.Text style={[style, { opacity: new Animated.Value(1) }]}>moving</Animated.Text>
      <TextInput style={style} accessibilityLabel="typed" />
    </>,
  );
  for (const text of [page.getByText('plain'), page.getByText('moving'), page.getByLabelText('typed')]) {
    await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
    // Imitates a browser's minimum font size.
    (text.element() as HTMLElement).style.fontSize = '20px';
    await expect.element(text).toHaveStyle({ lineHeight: '24px' });
  }
  document.documentElement.style.fontSize = '';
});

/** Returns the text of an element, split into its rendered lines. */
function linesOf(element: Element): string[] {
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
  const found = page.getByText(text, { exact: true });
  await expect.element(found).toBeVisible();
  expect(linesOf(found.element())).toEqual(lines);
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
  drawPage(draw(2));
  const text = page.getByTestId('text');
  for (const [count, words] of [
    [3, 'Your 3 QR-Codes are here'],
    [1, '1 QR-Code'],
    [2, 'Your 2 QR-Codes are here'],
  ] as const) {
    await expect.element(text).toBeVisible();
    translate(text.element());
    redraw(draw(count));
    await expect.element(text).toHaveTextContent(words);
  }
});
