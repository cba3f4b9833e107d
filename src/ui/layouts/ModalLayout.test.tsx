/*
 * Checks modals in a real browser: where the close button is, how the modal closes, and whether
 * its header can reach a form. Each test opens a modal with `openScreen` and then acts as a user
 * would, by clicks, typing or the back key. Closing takes time, so results are polled instead of
 * read once.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pressBackKey } from '#/platform/backKey';
import { AppForm } from '../forms/AppForm';
import { AppFormInput } from '../forms/AppFormInput';
import { AppSubmitButton } from '../forms/AppSubmitButton';
import { preDefinedHeaderCombinations } from './headerConfig';
import { Modal } from './testing/Modal';
import { getOpenScreen, openScreen } from './testing/openScreen';

const { standardArrow: backButton, standardClose: closeButton } = preDefinedHeaderCombinations;

describe.each([
  ['left', { left: closeButton }],
  ['right', { right: closeButton }],
])('a close button on the %s of the header', (side, header) => {
  // A locator searches the page each time it is used, so it can be created before the modal is
  // open.
  const button = page.getByRole('button', { name: 'close' });

  beforeEach(() => openScreen(<Modal {...header} />));

  it('is 20 pixels from the edge of the screen', async () => {
    // `element()` below doesn't wait and throws if the button is missing, so this line waits
    // first.
    await expect.element(button).toBeVisible();

    const { left, right } = button.element().getBoundingClientRect();
    // Measured from the edge on the button's own side. In a window 400 pixels wide, a right edge
    // at 380 gives 20.
    const distance = side === 'left' ? left : window.innerWidth - right;
    expect(distance).toBe(20);
  });

  it('returns to the previous screen', async () => {
    await userEvent.click(button);

    await expect.poll(getOpenScreen).toBe('previous screen');
  });
});

test('a modal handles the back key only while it is open', async () => {
  const pressKey = () => (pressBackKey() ? 'handled' : 'ignored');

  await openScreen(<Modal />);
  // Each attempt of the poll presses the key again, until the modal has attached its listener. The
  // first handled press ends the poll, so the modal isn't closed twice.
  await expect.poll(pressKey).toBe('handled');
  await expect.poll(getOpenScreen).toBe('previous screen');

  // The previous screen must leave the key alone. Polling allows for a listener that is removed
  // slightly later.
  await expect.poll(pressKey).toBe('ignored');
});

test('a button in the header can submit the form on the screen', async () => {
  const submit = vi.fn();
  // `as const` keeps the type as the literal "custom" instead of any string.
  const saveButton = { type: 'custom', component: <AppSubmitButton text="Save" /> } as const;
  // The form is around the whole modal, so the button in the header and the input on the screen
  // belong to the same form.
  await openScreen(
    <AppForm initialValues={{ name: '' }} onSubmit={submit}>
      <Modal left={backButton} right={saveButton} screenBehavior={{ type: 'input' }} withFormContext>
        <AppFormInput name="name" label="Name" />
      </Modal>
    </AppForm>,
  );

  await userEvent.fill(page.getByLabelText('Name'), 'Attic');
  await userEvent.click(page.getByRole('button', { name: 'Save' }));

  // The form may call the handler some time after the click, so the check is repeated until it
  // passes.
  await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith({ name: 'Attic' }));
});
