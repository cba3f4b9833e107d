import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { ListItem } from './ListItem';
import { Toggle } from './Toggle';
import { button } from './testing/button';
import { pressKey } from './testing/pressKey';

describe('a row that asks for confirmation', () => {
  const onPress = vi.fn();
  beforeEach(() => {
    onPress.mockClear();
    renderInKit(
      <ListItem
        label="Reset"
        confirmationTitle="Sure?"
        confirmationMessage="All is lost"
        onPress={onPress}
      />,
    );
  });

  it('does nothing after "No"', async () => {
    await userEvent.click(button('Reset'));
    await userEvent.click(button('No'));

    expect(onPress).not.toHaveBeenCalled();
  });

  it('acts after "Yes"', async () => {
    await userEvent.click(button('Reset'));
    await expect.element(page.getByRole('alertdialog', { name: 'Sure?' })).toHaveTextContent('All is lost');
    await userEvent.click(button('Yes'));

    expect(onPress).toHaveBeenCalledExactlyOnceWith();
  });
});

describe('a row with a switch', () => {
  const onPress = vi.fn();
  const onSwitch = vi.fn();
  beforeEach(async () => {
    vi.clearAllMocks();
    renderInKit(
      <ListItem label="Lamp" onPress={onPress} control={<Toggle value={false} onChange={onSwitch} />} />,
    );
    await expect.element(button('Lamp')).toBeVisible();
  });

  it.each([
    ['a click on the switch', () => userEvent.click(page.getByRole('switch', { name: 'Lamp' }))],
    ['Enter on the switch', () => pressKey(page.getByRole('switch', { name: 'Lamp' }), '{Enter}')],
  ])('%s moves the switch without pressing the row', async (_, useSwitch) => {
    await useSwitch();

    expect(onSwitch).toHaveBeenCalledOnce();
    expect(onPress).not.toHaveBeenCalled();
  });

  it.each([
    // The text lets clicks through to the row behind it, so the click has to be forced.
    ['a click on the text', () => userEvent.click(page.getByText('Lamp'), { force: true })],
    ['Enter on the row', () => pressKey(button('Lamp'), '{Enter}')],
  ])('%s presses the row without moving the switch', async (_, pressRow) => {
    await pressRow();

    expect(onPress).toHaveBeenCalledOnce();
    expect(onSwitch).not.toHaveBeenCalled();
  });
});
