import { useState } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button, type ButtonProps } from './Button';
import { renderInKit } from './kitPage/renderInKit';

describe('Button', () => {
  const save = page.getByRole('button', { name: 'Save' });

  // Clicks are forced, because the test library would wait until a button no longer looks disabled.
  // With `onlyDisabledStyling`, a disabled button looks disabled, but can be pressed, for example to show why.
  const looksDisabled = { disabled: true, onlyDisabledStyling: true };

  it.each<[string, ButtonProps]>([
    ['by default', {}],
    ['if it only looks disabled', looksDisabled],
  ])('can be pressed %s', async (_, props) => {
    const onPress = vi.fn();
    renderInKit(<Button text="Save" onPress={onPress} {...props} />);

    await userEvent.click(save, { force: true });

    expect(onPress).toHaveBeenCalledOnce();
  });

  it.each<[string, ButtonProps]>([
    ['it is disabled', { disabled: true }],
    ['it is loading', { loading: true }],
    ['it is loading and only looks disabled', { ...looksDisabled, loading: true }],
  ])('ignores presses while %s', async (_, props) => {
    const onPress = vi.fn();
    renderInKit(<Button text="Save" onPress={onPress} {...props} />);

    await userEvent.click(save, { force: true });

    expect(onPress).not.toHaveBeenCalled();
  });

  it('keeps the focus while it is loading', async () => {
    renderInKit(<LoadingWhenPressed />);

    await userEvent.tab();
    await userEvent.keyboard('{Enter}');

    await expect.element(save).toHaveAttribute('aria-busy', 'true');
    await expect.element(save).toHaveFocus();
  });

  it('keeps its width while it is loading', async () => {
    /** Draws a button in place of the previous one, and returns its width. */
    const measureButton = async (props: ButtonProps) => {
      renderInKit(<Button text="A rather long title" {...props} />);
      const button = page.getByRole('button', { name: 'A rather long title' });
      await expect.element(button).toBeVisible();
      return button.element().getBoundingClientRect().width;
    };

    const usualWidth = await measureButton({ loading: false });

    expect(await measureButton({ loading: true })).toBe(usualWidth);
  });
});

function LoadingWhenPressed() {
  const [isLoading, setIsLoading] = useState(false);
  return <Button text="Save" loading={isLoading} onPress={() => setIsLoading(true)} />;
}
