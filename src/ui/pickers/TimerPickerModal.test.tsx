import { useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '../Button';
import { renderInKit } from '../kitPage/renderInKit';
import { button } from '../testing/button';
import { pressKey } from '../testing/pressKey';
import { TimerPickerModal } from './TimerPickerModal';

const dialog = page.getByRole('dialog');

describe('the wheels of a time picker', () => {
  const hours = page.getByRole('slider', { name: 'hours' });
  const minutes = page.getByRole('slider', { name: 'minutes' });
  const onSave = vi.fn();

  beforeEach(async () => {
    onSave.mockClear();
    renderInKit(<TimePicker onSave={onSave} />);
    await userEvent.click(button('Open'));
    await expectTime('01', '30'); // the initial time of `TimePicker`
  });

  it.each([
    { key: '{ArrowUp}', hour: '02' },
    { key: '{ArrowRight}', hour: '02' },
    { key: '{ArrowDown}', hour: '00' },
    { key: '{ArrowLeft}', hour: '00' },
  ])('turn to the hour $hour with the key $key', async ({ key, hour }) => {
    await pressKey(hours, key);

    await expectTime(hour, '30');
  });

  describe('after a click on the hour 02', () => {
    beforeEach(async () => {
      await userEvent.click(hours.getByText('02'));
      await expectTime('02', '30');
    });

    it('set the time that is saved', async () => {
      await userEvent.click(button('Save'));

      expect(onSave).toHaveBeenCalledExactlyOnceWith({ hour: 2, minute: 30 });
      await expect.element(dialog).not.toBeInTheDocument();
    });

    it('keep their position if the picker is closed without saving', async () => {
      await userEvent.keyboard('{Escape}');
      await expect.element(dialog).not.toBeInTheDocument();
      expect(onSave).not.toHaveBeenCalled();

      await userEvent.click(button('Open'));
      await expectTime('02', '30');
    });
  });

  // Browsers send a click after a drag. In Safari, that click would turn the wheel back.
  it('can be dragged without a click at the end', async () => {
    const onClick = vi.fn();
    minutes.element().addEventListener('click', onClick);

    // Drags the "32" up to the selected row. The mouse may also leave the wheel: here, it is released over the hours.
    await userEvent.dragAndDrop(minutes.getByText('32'), hours.getByText('01'), { steps: 10 });

    await expectTime('01', '32');
    expect(onClick).not.toHaveBeenCalled();
  });

  // A moving picker ignores the mouse wheel.
  describe('while the picker stands still', () => {
    const ONE_NOTCH = 120; // how far browsers scroll with each notch of a mouse wheel
    beforeEach(() => userEvent.hover(minutes)); // waits until the minutes have stopped moving

    it('turn by one item with each notch of the mouse wheel', async () => {
      expect(scrollMinutes(-ONE_NOTCH)).toEqual({ handledBy: 'picker' });
      expect(scrollMinutes(2 * ONE_NOTCH)).toEqual({ handledBy: 'picker' });

      await expectTime('01', '31'); // 30 - 1 + 2
    });

    // The small first step shows that this is a touch pad, even if a later step is as large as a notch.
    it('are scrolled by the browser if the user has a touch pad', () => {
      expect(scrollMinutes(3)).toEqual({ handledBy: 'browser' });
      expect(scrollMinutes(ONE_NOTCH)).toEqual({ handledBy: 'browser' });
    });
  });

  async function expectTime(hour: string, minute: string) {
    await expect.element(minutes).toHaveAttribute('aria-valuetext', minute);
    await expect.element(hours).toHaveAttribute('aria-valuetext', hour);
  }

  /** Scrolls over the minutes. The browser scrolls them itself, unless the picker prevents that. */
  function scrollMinutes(deltaY: number) {
    const event = new WheelEvent('wheel', { deltaY, cancelable: true });
    minutes.element().dispatchEvent(event);
    return { handledBy: event.defaultPrevented ? 'picker' : 'browser' };
  }
});

/** A button that opens a picker for the time 01:30. */
function TimePicker({ onSave }: { onSave(): void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button text="Open" onPress={() => setIsOpen(true)} />
      <TimerPickerModal
        showPicker={isOpen}
        initialValue={{ hour: 1, minute: '30' }} // stored times contain texts
        handleBackdropPress={() => setIsOpen(false)}
        onSave={onSave}
      />
    </>
  );
}
