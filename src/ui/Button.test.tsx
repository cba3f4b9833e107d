import { useState } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button, type ButtonProps } from './Button';
import { renderInKit } from './kitPage/renderInKit';

describe('Button', () => {
  const save = page.getByRole('button', { name: 'Save' });

  it.each<[string, ButtonProps]>([
    ['by default', {}],
    ['if it only looks disabled', { disabled: true, onlyDisabledStyling: true }],
  ])('can be pressed %s', async (_, props) => {
    const onPress = vi.fn();
    renderInKit(<Button text="Save" onPress={onPress} {...props} />);

    await userEvent.click(save, { force: true });

    expect(onPress).toHaveBeenCalledOnce();
  });

  it.each<[string, ButtonProps]>([
    ['it is disabled', { disabled: true }],
    ['it is loading', { loading: true }],
    ['it is loading and only looks disabled', { loading: true, disabled: true, onlyDisabledStyling: true }],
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
    const widthOf = async (props: ButtonProps) => {
      renderInKit(<Button text="A rather long title" {...props} />);
      const button = page.getByRole('button', { name: 'A rather long title' });
      await expect.element(button).toBeVisible();
      return button.element().getBoundingClientRect().width;
    };

    const width = await widthOf({ loading: false });

    expect(await widthOf({ loading: true })).toBe(width);
  });
});

function LoadingWhenPressed() {
  const [isLoading, setIsLoading] = useState(false);
  return <Button text="Save" loading={isLoading} onPress={() => setIsLoading(true)} />;
}
