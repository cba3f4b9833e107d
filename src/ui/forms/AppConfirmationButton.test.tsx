/*
 * Presses the remove button of a small form in the browser and checks the title of the question
 * that opens. The input and the button share the field name `room`, so the title comes from the
 * value that the form holds for it.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppConfirmationButton } from './AppConfirmationButton';
import { AppForm } from './AppForm';
import { AppFormInput } from './AppFormInput';

// The second case needs a text that is empty, not missing: it is falsy, so the button uses the
// translated "Confirm".
test.each([
  ['has the name of the room as its title', { room: 'Kitchen', title: 'Kitchen' }],
  ['has the title "Confirm" if the room has no name', { room: '', title: 'Confirm' }],
])('the question before a room is removed %s', async (_, { room, title }) => {
  openRoomForm({ room });

  await userEvent.click(page.getByRole('button', { name: 'Remove' }));

  await expect.element(page.getByRole('alertdialog', { name: title })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'No' })); // closes the question before the next test
});

const openRoomForm = (initialValues: { room: string }) =>
  renderInKit(
    <AppForm
      initialValues={initialValues}
      validationSchema={z.object({ room: z.string() })}
      onSubmit={() => {}}
    >
      <AppFormInput name="room" label="Room" />
      <AppConfirmationButton name="room" text="Remove" />
    </AppForm>,
  );
