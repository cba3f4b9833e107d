import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Card } from './Card';
import { renderInKit } from './kitPage/renderInKit';

test('a card and its icon can be pressed separately', async () => {
  const [onPress, onIconPress] = [vi.fn(), vi.fn()];
  renderInKit(<Card title="News" iconName="link" onPress={onPress} onIconPress={onIconPress} />);
  const title = page.getByText('News');

  await userEvent.click(title, { force: true });
  expect(onPress).toHaveBeenCalledOnce();
  expect(onIconPress).not.toHaveBeenCalled();

  const { right, top, height } = title.element().getBoundingClientRect();
  const icon = document.elementFromPoint(right + 30, top + height / 2)!;
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onPress).toHaveBeenCalledOnce();
  expect(onIconPress).toHaveBeenCalledOnce();
});

test('a card shows its picture', async () => {
  const picture = 'data:image/svg+xml;utf8,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  renderInKit(<Card title="News" imageURL={picture} />);

  await expect.poll(() => document.querySelector('[style*="data:image"]')).not.toBeNull();
});
