import { useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '../Button';
import { renderInKit } from '../kitPage/renderInKit';
import { button } from '../testing/button';
import { DurationPickerModal } from './DurationPickerModal';

const dialog = page.getByRole('dialog');

it('a duration picker has fields for hours, minutes, seconds and hundredths', async () => {
  const noop = () => {};
  renderInKit(
    <DurationPickerModal duration={3_723_450} isVisible onBackdropPress={noop} handleSubmit={noop} />,
  );

  await expectDuration('01h02m03s45cs');
});

describe('a duration picker that is restricted to seconds and hundredths', () => {
  const handleSubmit = vi.fn();

  beforeEach(async () => {
    handleSubmit.mockClear();
    renderInKit(<OpenDurationPicker handleSubmit={handleSubmit} />);
    await expectDuration('01s50cs');
  });

  it('returns the typed duration in milliseconds', async () => {
    await userEvent.click(button('backspace'));
    await expectDuration('00s15cs'); // the digits move to the right

    await userEvent.click(button('7'));
    await userEvent.click(button('9')); // ignored, because this picker has only four digits
    await expectDuration('01s57cs');

    await userEvent.click(button('Set time'));

    expect(handleSubmit).toHaveBeenCalledExactlyOnceWith(1_570); // 1.57 seconds
  });

  it('opens with the original duration again after it was cancelled', async () => {
    await userEvent.click(button('backspace'));
    await expectDuration('00s15cs');
    await userEvent.click(button('Cancel'));
    await expect.element(dialog).not.toBeInTheDocument();

    await userEvent.click(button('Open'));

    await expectDuration('01s50cs');
  });
});

/** Expects a text that begins the dialog, such as "01s50cs" for 1 second and 50 hundredths. */
async function expectDuration(text: string) {
  await expect.element(dialog).toHaveTextContent(new RegExp(`^${text}`));
}

/** An open picker for a duration of 1.5 seconds, and a button that opens it again. */
function OpenDurationPicker({ handleSubmit }: { handleSubmit(): void }) {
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
