import { useState } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button, type ButtonProps } from './Button';
import { renderInKit } from './kitPage/renderInKit';
import { button } from './testing/button';

describe('Button', () => {
  const save = button('Save');

  // Clicks are forced, because the test library would wait until a button no longer looks disabled.
  // With `onlyDisabledStyling`, a disabled button looks disabled, but can be pressed, for example to show why.
  const looksDisabled = { disabled: true, onlyDisabledStyling: true };

  it.each<[string, { props: ButtonProps; presses: number }]>([
    ['can be pressed', { props: {}, presses: 1 }],
    ['can be pressed if it only looks disabled', { props: looksDisabled, presses: 1 }],
    ['ignores presses while it is disabled', { props: { disabled: true }, presses: 0 }],
    ['ignores presses while it is loading', { props: { loading: true }, presses: 0 }],
    [
      'ignores presses while it is loading and only looks disabled',
      { props: { ...looksDisabled, loading: true }, presses: 0 },
    ],
  ])('%s', async (_, { props, presses }) => {
    const onPress = vi.fn();
    renderInKit(<Button text="Save" onPress={onPress} {...props} />);

    await userEvent.click(save, { force: true });

    expect(onPress).toHaveBeenCalledTimes(presses);
  });

  it('keeps the focus while it is loading', async () => {
    renderInKit(<LoadingWhenPressed />);

    await userEvent.tab();
    await userEvent.keyboard('{Enter}');

    await expect.element(save).toHaveAttribute('aria-busy', 'true');
    await expect.element(save).toHaveFocus();
  });

  it('keeps its width while it is loading', () => {
    renderInKit(
      <>
        <Button text="A rather long title" />
        <Button text="A rather long title" loading />
      </>,
    );

    const [usual, loading] = page.getByRole('button').elements();
    expect(loading!.clientWidth).toBe(usual!.clientWidth);
  });
});

function LoadingWhenPressed() {
  const [isLoading, setIsLoading] = useState(false);
  return <Button text="Save" loading={isLoading} onPress={() => setIsLoading(true)} />;
}
