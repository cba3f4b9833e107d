import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Header } from './Header';
import { renderInKit } from './kitPage/renderInKit';

test('a headline shrinks instead of breaking a word if there is little room next to a wide element', async () => {
  renderInKit(
    <View style={{ width: 390 }}>
      <Header headline="Zuhause" rightElement={<View style={{ width: 250, height: 20 }} />} />
    </View>,
  );

  const headline = page.getByRole('heading', { name: 'Zuhause' });
  await expect.poll(() => countLines(headline.element())).toBe(1);
});

function countLines(element: Element): number {
  const text = document.createRange();
  text.selectNodeContents(element);
  return text.getClientRects().length; // a rectangle for each line
}
