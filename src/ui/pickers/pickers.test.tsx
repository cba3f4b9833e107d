import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '../Button';
import { renderInKit } from '../kitPage/renderInKit';
import { DurationPickerModal } from './DurationPickerModal';
import { TimerPickerModal } from './TimerPickerModal';

const button = (name: string) => page.getByRole('button', { name, exact: true });

const onSave = vi.fn();

function Times() {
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

test('the wheels keep their position even if the sheet is closed without saving', async () => {
  renderInKit(<Times />);
  await userEvent.click(button('Open'));
  const hours = page.getByRole('slider', { name: 'hours' });
  await expect.element(hours).toHaveAttribute('aria-valuetext', '01');
  await expect.element(page.getByRole('slider', { name: 'minutes' })).toHaveAttribute('aria-valuetext', '30');
  (hours.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(hours).toHaveAttribute('aria-valuetext', '02');
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(hours).toHaveAttribute('aria-valuetext', '03');

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onSave).not.toHaveBeenCalled();

  await userEvent.click(button('Open'));
  await expect.element(hours).toHaveAttribute('aria-valuetext', '03');
  await userEvent.click(button('Save'));
  expect(onSave).toHaveBeenCalledExactlyOnceWith({ hour: 3, minute: 30 });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a mouse can drag a wheel or turn it item by item, and a touch pad scrolls it', async () => {
  renderInKit(<Times />);
  await userEvent.click(button('Open'));
  const [hours, minutes] = ['hours', 'minutes'].map((name) => page.getByRole('slider', { name }));
  const expectTime = async (hour: string, minute: string) => {
    await expect.element(minutes!).toHaveAttribute('aria-valuetext', minute);
    await expect.element(hours!).toHaveAttribute('aria-valuetext', hour);
  };
  await expectTime('01', '30');
  const press = vi.fn();
  minutes!.element().addEventListener('click', press);
  // Drags up by three items, and releases over an item of the other wheel.
  await userEvent.dragAndDrop(minutes!.getByText('32'), hours!.getByText('00'), { steps: 10 });
  await expectTime('01', '33');
  expect(press).not.toHaveBeenCalled(); // Safari would press the dragged item, and the wheel would spring back

  const isLeftToBrowser = (deltaY: number) =>
    minutes!.element().dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true }));
  expect([120, 120, -120, 240].map(isLeftToBrowser)).not.toContain(true);
  await expectTime('01', '36');
  expect([3, 50, 120, 90].map(isLeftToBrowser)).not.toContain(false);
});

const handleSubmit = vi.fn();

function Durations({ restriction }: { restriction?: boolean }) {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <Button text="Open" onPress={() => setIsOpen(true)} />
      <DurationPickerModal
        duration={1_500}
        isVisible={isOpen}
        onBackdropPress={() => setIsOpen(false)}
        handleSubmit={handleSubmit}
        restriction={restriction}
      />
    </>
  );
}

test('a cancelled duration picker opens again with the original value', async () => {
  renderInKit(<Durations restriction />);
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/^01s50cs/);
  await userEvent.click(button('backspace'));
  await userEvent.click(button('7'));
  await userEvent.click(button('9'));
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/^01s57cs/);
  await userEvent.click(button('Set time'));
  expect(handleSubmit).toHaveBeenLastCalledWith(1_570);
  await userEvent.click(button('Cancel'));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await userEvent.click(button('Open'));
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/^01s50cs/);
});
