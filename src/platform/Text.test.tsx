import { Animated, Text, TextInput, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from './testing/drawPage';

test('texts follow the size that the user has chosen in the browser', async () => {
  document.documentElement.style.fontSize = '24px';
  const style = { fontSize: 10, lineHeight: 12 };
  drawPage(
    <>
      <Text style={style}>plain</Text>
      <Animated.Text style={[style, { opacity: new Animated.Value(1) }]}>moving</Animated.Text>
      <TextInput style={style} accessibilityLabel="typed" />
    </>,
  );
  for (const text of [page.getByText('plain'), page.getByText('moving'), page.getByLabelText('typed')])
    await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
  document.documentElement.style.fontSize = '';
});

/** The lines of a text that is as narrow as can be. */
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
])('"%s" breaks where a good part of the word stays', async (text, lines) => {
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
