import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { ListItem } from './ListItem';
import { Toggle } from './Toggle';
import { pressKey } from './testing/pressKey';

const button = (name: string) => page.getByRole('button', { name });

describe('a row that asks for confirmation', () => {
  const row = (onPress: () => void) => (
    <ListItem label="Reset" confirmationTitle="Sure?" confirmationMessage="All is lost" onPress={onPress} />
  );

  it('does nothing after "No"', async () => {
    const onPress = vi.fn();
    renderInKit(row(onPress));

    await userEvent.click(button('Reset'));
    await userEvent.click(button('No'));

    expect(onPress).not.toHaveBeenCalled();
  });

  it('acts after "Yes"', async () => {
    const onPress = vi.fn();
    renderInKit(row(onPress));

    await userEvent.click(button('Reset'));
    await expect.element(page.getByRole('alertdialog', { name: 'Sure?' })).toHaveTextContent('All is lost');
    await userEvent.click(button('Yes'));

    expect(onPress).toHaveBeenCalledExactlyOnceWith();
  });
});

describe('a row with a switch', () => {
  const row = ({ onPress = () => {}, onSwitch = () => {} }) => (
    <ListItem label="Lamp" onPress={onPress} control={<Toggle value={false} onChange={onSwitch} />} />
  );

  it('isn’t pressed by a press on the switch', async () => {
    const [onPress, onSwitch] = [vi.fn(), vi.fn()];
    renderInKit(row({ onPress, onSwitch }));
    const toggle = page.getByRole('switch', { name: 'Lamp' });
    await expect.element(toggle).toBeVisible();

    await pressKey(toggle, '{Enter}');
    await userEvent.click(toggle);

    expect(onSwitch).toHaveBeenCalledTimes(2);
    expect(onPress).not.toHaveBeenCalled();
  });

  it('doesn’t move the switch when it is pressed', async () => {
    const [onPress, onSwitch] = [vi.fn(), vi.fn()];
    renderInKit(row({ onPress, onSwitch }));
    await expect.element(button('Lamp')).toBeVisible();

    await pressKey(button('Lamp'), '{Enter}');
    await userEvent.click(page.getByText('Lamp'), { force: true });

    expect(onPress).toHaveBeenCalledTimes(2);
    expect(onSwitch).not.toHaveBeenCalled();
  });
});
