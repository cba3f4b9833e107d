import { useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '../Button';
import { renderInKit } from '../kitPage/renderInKit';
import { pressKey } from '../testing/pressKey';
import { DurationPickerModal } from './DurationPickerModal';
import { TimerPickerModal } from './TimerPickerModal';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog');

describe('the wheels of a time picker', () => {
  const hours = page.getByRole('slider', { name: 'hours' });
  const minutes = page.getByRole('slider', { name: 'minutes' });
  const onSave = vi.fn();

  beforeEach(async () => {
    onSave.mockClear();
    renderInKit(<TimePicker onSave={onSave} />);
    await userEvent.click(button('Open'));
    await expectTime('01', '30');
  });

  it('move with the arrow keys', async () => {
    await pressKey(hours, '{ArrowUp}');
    await expectTime('02', '30');

    await pressKey(hours, '{ArrowRight}');
    await expectTime('03', '30');
  });

  it('keep their position if the picker is closed without saving', async () => {
    await pressKey(hours, '{ArrowUp}');
    await expectTime('02', '30');
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog).not.toBeInTheDocument();
    expect(onSave).not.toHaveBeenCalled();

    await userEvent.click(button('Open'));
    await expectTime('02', '30');
    await userEvent.click(button('Save'));

    expect(onSave).toHaveBeenCalledExactlyOnceWith({ hour: 2, minute: 30 });
    await expect.element(dialog).not.toBeInTheDocument();
  });

  it('can be dragged, even if the mouse is released on another wheel', async () => {
    const onItemPress = vi.fn();
    minutes.element().addEventListener('click', onItemPress);

    // The item "00" of the hours is three items above the "32" of the minutes.
    await userEvent.dragAndDrop(minutes.getByText('32'), hours.getByText('00'), { steps: 10 });

    await expectTime('01', '33');
    expect(onItemPress).not.toHaveBeenCalled(); // Safari would press the dragged item, and the wheel would spring back
  });

  it('turn by one item with each notch of the mouse wheel', async () => {
    const ONE_NOTCH = 120;
    await userEvent.hover(minutes); // waits until the dialog is still, and so until the picker listens to the wheel

    for (const deltaY of [ONE_NOTCH, ONE_NOTCH, -ONE_NOTCH, 2 * ONE_NOTCH]) {
      expect(scrollMinutes(deltaY)).toBe('handled by the picker');
    }

    await expectTime('01', '33');
  });

  it('let the browser scroll them with a touch pad, which starts with small steps', () => {
    for (const deltaY of [3, 50, 120, 90]) {
      expect(scrollMinutes(deltaY)).toBe('left to the browser');
    }
  });

  async function expectTime(hour: string, minute: string) {
    await expect.element(minutes).toHaveAttribute('aria-valuetext', minute);
    await expect.element(hours).toHaveAttribute('aria-valuetext', hour);
  }

  function scrollMinutes(deltaY: number) {
    const event = new WheelEvent('wheel', { deltaY, cancelable: true });
    return minutes.element().dispatchEvent(event) ? 'left to the browser' : 'handled by the picker';
  }
});

describe('a duration picker', () => {
  const handleSubmit = vi.fn();

  beforeEach(async () => {
    renderInKit(<DurationPicker handleSubmit={handleSubmit} />);
    await expect.element(dialog).toHaveTextContent(/^01s50cs/);
  });

  it('returns the typed duration in milliseconds', async () => {
    await userEvent.click(button('backspace'));
    await userEvent.click(button('7'));
    await userEvent.click(button('9'));
    await expect.element(dialog).toHaveTextContent(/^01s57cs/);

    await userEvent.click(button('Set time'));

    expect(handleSubmit).toHaveBeenLastCalledWith(1_570);
  });

  it('opens with the original duration again after it was cancelled', async () => {
    await userEvent.click(button('backspace'));
    await expect.element(dialog).not.toHaveTextContent(/^01s50cs/);
    await userEvent.click(button('Cancel'));
    await expect.element(dialog).not.toBeInTheDocument();

    await userEvent.click(button('Open'));

    await expect.element(dialog).toHaveTextContent(/^01s50cs/);
  });
});

/** A button that opens a picker for the time 01:30. */
function TimePicker({ onSave }: { onSave(): void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button text="Open" onPress={() => setIsOpen(true)} />
      <TimerPickerModal
        showPicker={isOpen}
        initialValue={{ hour: 1, minute: '30' }}
        handleBackdropPress={() => setIsOpen(false)}
        onSave={onSave}
      />
    </>
  );
}

/** An open picker for a duration of 1.5 seconds, and a button that opens it again. */
function DurationPicker({ handleSubmit }: { handleSubmit(): void }) {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <Button text="Open" onPress={() => setIsOpen(true)} />
      <DurationPickerModal
        restriction
        duration={1_500}
        isVisible={isOpen}
        onBackdropPress={() => setIsOpen(false)}
        handleSubmit={handleSubmit}
      />
    </>
  );
}
