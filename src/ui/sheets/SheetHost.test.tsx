import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BottomSheet } from '../BottomSheet';
import { renderInKit } from '../kitPage/renderInKit';
import { Label } from '../Label';
import { SheetHost } from './SheetHost';
import { registerSheet, type SheetProps, showSheet } from './sheets';

/** Any code can open a sheet by its id, and pass it data and callbacks. This one greets a user by name. */
describe('a registered bottom sheet', () => {
  const onLeave = vi.fn();
  const greetingFor = (name: string) => page.getByText(`Hello ${name}`);

  beforeEach(async () => {
    onLeave.mockClear();
    registerSheet('greeting', Greeting);
    renderInKit(<SheetHost />);
    showSheet('greeting', { name: 'Kim', onLeave });
    await expect.element(greetingFor('Kim')).toBeVisible();
  });

  it('closes when the user leaves it', async () => {
    await userEvent.keyboard('{Escape}');

    await expect.element(greetingFor('Kim')).not.toBeInTheDocument();
  });

  it('can call the callbacks that were passed to it', async () => {
    await userEvent.keyboard('{Escape}'); // the greeting calls `onLeave` then

    await expect.element(greetingFor('Kim')).not.toBeInTheDocument();
    expect(onLeave).toHaveBeenCalledOnce();
  });

  it('opens again with new data', async () => {
    await userEvent.keyboard('{Escape}');
    await expect.element(greetingFor('Kim')).not.toBeInTheDocument();

    showSheet('greeting', { name: 'Robin', onLeave });

    await expect.element(greetingFor('Robin')).toBeVisible();
  });
});

interface GreetingData {
  name: string;
  onLeave(): void;
}

// Makes the compiler check the data that is passed to `showSheet`.
declare module './sheets' {
  interface SheetPayloads {
    greeting: GreetingData;
  }
}

function Greeting({ payload, onClose, isVisible }: SheetProps<GreetingData>) {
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
