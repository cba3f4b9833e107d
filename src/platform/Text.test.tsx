import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from './testing/drawPage';

test('a text can break at a hyphen', async () => {
  expect(await breakWhereverPossible('Firmware-Version')).toEqual(['Firmware-', 'Version']);
});

test.each([
  ['E-', { text: 'Neue E-Mail-Adresse', lines: ['Neue', 'E-Mail-', 'Adresse'] }],
  ['QR-', { text: 'Den QR-Code scannen', lines: ['Den', 'QR-Code', 'scannen'] }],
  ['-', { text: 'Sonnenauf- und -untergang', lines: ['Sonnenauf-', 'und', '-untergang'] }],
])('no line consists of only "%s"', async (_, { text, lines }) => {
  expect(await breakWhereverPossible(text)).toEqual(lines);
});

// Without a break, such a word could be wider than the screen.
test('a very long word can break even after "TV-"', async () => {
  const lines = await breakWhereverPossible('TV-Hintergrundbeleuchtung');

  expect(lines).toEqual(['TV-', 'Hintergrundbeleuchtung']);
});

/** Draws a text in a box that is too narrow for any word, and returns its lines. */
async function breakWhereverPossible(text: string): Promise<string[]> {
  const keepWordsWhole = { overflowWrap: 'normal' } as object; // missing in React Native's types
  drawPage(
    <View style={{ width: 10 }}>
      <Text style={[{ fontSize: 16, lineHeight: 20 }, keepWordsWhole]} numberOfLines={9}>
        {text}
      </Text>
    </View>,
  );
  const element = page.getByText(text, { exact: true });
  await expect.element(element).toBeVisible();
  return readLines(element.element());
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
