import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Header } from './Header';
import { renderInKit } from './kitPage/renderInKit';

test('a headline never breaks its words, whatever is next to it', async () => {
  renderInKit(
    <View style={{ width: 390 }}>
      <Header headline="Zuhause" rightElement={<View style={{ width: 250, height: 20 }} />} />
    </View>,
  );
  const headline = page.getByRole('heading', { name: 'Zuhause' });
  const linesOf = (element: Element) => {
    const range = document.createRange();
    range.selectNodeContents(element);
    return range.getClientRects().length;
  };
  await expect.poll(() => linesOf(headline.element())).toBe(1);
});
