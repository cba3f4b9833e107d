import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BottomSheet } from '../BottomSheet';
import { renderInKit } from '../kitPage/renderInKit';
import { Label } from '../Label';
import { SheetHost } from './SheetHost';
import { registerSheet, type SheetProps, showSheet } from './sheets';

declare module './sheets' {
  interface SheetPayloads {
    greeting: { name: string; onLeave(): void };
  }
}

function Greeting({ payload, onClose, isVisible }: SheetProps<{ name: string; onLeave(): void }>) {
  const leave = () => {
    onClose();
    payload.onLeave();
  };
  return (
    <BottomSheet isVisible={isVisible} onClose={leave} label="Greeting">
      <Label text={`Hello ${payload.name}`} />
    </BottomSheet>
  );
}

test('shows sheets by their id, each time with a new payload', async () => {
  registerSheet('greeting', Greeting);
  renderInKit(<SheetHost />);
  const onLeave = vi.fn();
  for (const name of ['Kim', 'Robin']) {
    showSheet('greeting', { name, onLeave });
    await expect.element(page.getByText(`Hello ${name}`)).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await vi.waitFor(() => expect(page.getByText('Hello').query()).toBeNull());
  }
  expect(onLeave).toHaveBeenCalledTimes(2);
});
