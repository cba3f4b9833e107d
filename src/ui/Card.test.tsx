/*
 * Tests in a real browser which of the two handlers of a card is called, depending on where the
 * user clicks, and that the card's picture reaches the page.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Card } from './Card';
import { renderInKit } from './kitPage/renderInKit';

describe('a card with an icon', () => {
  const onPress = vi.fn();
  const onIconPress = vi.fn();

  beforeEach(() => {
    // Both mocks are shared by the tests, so calls from an earlier test would otherwise be counted
    // again.
    vi.clearAllMocks();
    renderInKit(<Card title="News" iconName="link" onPress={onPress} onIconPress={onIconPress} />);
  });

  it('is pressed by a press on its title', async () => {
    // The title lets presses through to the card behind it, so the click has to be forced.
    await userEvent.click(page.getByText('News'), { force: true });

    expect(onPress).toHaveBeenCalledOnce();
    expect(onIconPress).not.toHaveBeenCalled();
  });

  it('isn’t pressed by a press on its icon', async () => {
    await userEvent.click(document.querySelector('.phone-screen svg')!, { force: true });

    expect(onIconPress).toHaveBeenCalledOnce();
    expect(onPress).not.toHaveBeenCalled();
  });
});

test('a card shows its picture', async () => {
  const picture = 'data:image/svg+xml;utf8,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';

  renderInKit(<Card title="News" imageURL={picture} />);

  // The picture is looked up by its address in an inline style. This is polled, because it may not
  // be there right after the render.
  await expect.poll(() => document.querySelector('[style*="data:image"]')).not.toBeNull();
});
