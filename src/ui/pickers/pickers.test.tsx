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

  // A duration picker, in contrast, forgets what wasn't saved.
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
    await dragMinutesByThreeOntoHours();

    await expectTime('01', '33');
  });

  // In Safari, a click at the end of the drag would turn the wheel back.
  it('don’t count a drag as a click', async () => {
    const onClick = vi.fn();
    minutes.element().addEventListener('click', onClick);

    await dragMinutesByThreeOntoHours();

    await expectTime('01', '33');
    expect(onClick).not.toHaveBeenCalled();
  });

  /** How far a browser scrolls with each notch of the mouse wheel. */
  const ONE_NOTCH = 120;

  it('turn by one item with each notch of the mouse wheel', async () => {
    await userEvent.hover(minutes); // waits until the dialog is still, and so until the picker listens to the wheel

    for (const deltaY of [ONE_NOTCH, ONE_NOTCH, -ONE_NOTCH, 2 * ONE_NOTCH]) {
      expect(scrollMinutes(deltaY)).toBe('handled by the picker');
    }

    const minute = 30 + 1 + 1 - 1 + 2;
    await expectTime('01', String(minute));
  });

  it('let the browser scroll them with a touch pad', () => {
    // A touch pad starts with steps that are smaller than a notch. Later ones can be as large as one.
    for (const deltaY of [3, 50, ONE_NOTCH, 90]) {
      expect(scrollMinutes(deltaY)).toBe('left to the browser');
    }
  });

  async function expectTime(hour: string, minute: string) {
    await expect.element(minutes).toHaveAttribute('aria-valuetext', minute);
    await expect.element(hours).toHaveAttribute('aria-valuetext', hour);
  }

  /**
   * Moves the minutes up by three items. The wheels show 30 and 01 in the middle, so the "32" is two items below the
   * middle, and the "00" of the hours is one item above it.
   */
  async function dragMinutesByThreeOntoHours() {
    await userEvent.dragAndDrop(minutes.getByText('32'), hours.getByText('00'), { steps: 10 });
  }

  function scrollMinutes(deltaY: number) {
    const event = new WheelEvent('wheel', { deltaY, cancelable: true });
    return minutes.element().dispatchEvent(event) ? 'left to the browser' : 'handled by the picker';
  }
});

describe('a duration picker for seconds and hundredths', () => {
  const handleSubmit = vi.fn();

  beforeEach(async () => {
    renderInKit(<DurationPicker handleSubmit={handleSubmit} />);
    await expect.element(dialog).toHaveTextContent(/^01s50cs/); // 1 second and 50 hundredths (cs)
  });

  it('returns the typed duration in milliseconds', async () => {
    await userEvent.click(button('backspace'));
    await userEvent.click(button('7'));
    await userEvent.click(button('9')); // ignored, because all four digits are filled
    await expect.element(dialog).toHaveTextContent(/^01s57cs/);

    await userEvent.click(button('Set time'));

    expect(handleSubmit).toHaveBeenLastCalledWith(1_570); // 1.57 seconds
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
        restriction // to seconds and hundredths
        duration={1_500}
        isVisible={isOpen}
        onBackdropPress={() => setIsOpen(false)}
        handleSubmit={handleSubmit}
      />
    </>
  );
}
