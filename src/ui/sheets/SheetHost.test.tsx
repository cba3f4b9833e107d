import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BottomSheet } from '../BottomSheet';
import { Button } from '../Button';
import { renderInKit } from '../kitPage/renderInKit';
import { Label } from '../Label';
import { SheetHost } from './SheetHost';
import { registerSheet, type SheetProps, showSheet } from './sheets';

// Any code can open a sheet by its id, and pass it data and callbacks.
describe('a registered bottom sheet', () => {
  const onWave = vi.fn();
  const greetingFor = (name: string) => page.getByText(`Hello ${name}`);

  beforeEach(async () => {
    onWave.mockClear();
    registerSheet('greeting', Greeting);
    renderInKit(<SheetHost />);
    showSheet('greeting', { name: 'Kim', onWave });
    await expect.element(greetingFor('Kim')).toBeVisible();
  });

  it('closes when the user leaves it', async () => {
    await userEvent.keyboard('{Escape}');

    await expect.element(greetingFor('Kim')).not.toBeInTheDocument();
  });

  it('can call the callbacks that were passed to it', async () => {
    await userEvent.click(page.getByRole('button', { name: 'Wave' }));

    expect(onWave).toHaveBeenCalledOnce();
  });

  it('opens again with new data', async () => {
    await userEvent.keyboard('{Escape}');
    await expect.element(greetingFor('Kim')).not.toBeInTheDocument();

    showSheet('greeting', { name: 'Robin', onWave });

    await expect.element(greetingFor('Robin')).toBeVisible();
  });
});

interface GreetingData {
  name: string;
  onWave(): void;
}

const Greeting = ({ payload, onClose, isVisible }: SheetProps<GreetingData>) => (
  <BottomSheet isVisible={isVisible} onClose={onClose} label="Greeting">
    <Label text={`Hello ${payload.name}`} />
    <Button text="Wave" onPress={payload.onWave} />
  </BottomSheet>
);

// Makes the compiler check the data that is passed to `showSheet`.
declare module './sheets' {
  interface SheetPayloads {
    greeting: GreetingData;
  }
}
