import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppConfirmationButton } from './AppConfirmationButton';
import { AppForm, type AppFormProps } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

const empty: Record<string, unknown> = { room: '', password: '', again: '', port: 8080 };
const complete = { room: 'Kitchen', password: 'secret', again: 'secret', port: 8080 };

/** The form checks an empty text like a missing one, so each field has an error for that. */
const validationSchema = z
  .object({
    room: z.string('A name is needed').trim().min(3, 'Too short'),
    password: z.string('A password is needed'),
    again: z.string('Please repeat it'),
    port: z.union([z.string(), z.number()]).optional(),
  })
  .refine(({ password, again }) => password === again, { path: ['again'], error: 'Not the same' });

const room = page.getByLabelText('Room');
const password = page.getByLabelText('Password');
const again = page.getByLabelText('Again');
const port = page.getByLabelText('Port');
const sendButton = page.getByRole('button', { name: 'Send' });
const removeButton = page.getByRole('button', { name: 'Remove' });

const onSubmit = vi.fn();
beforeEach(() => {
  onSubmit.mockClear();
});

test('the form removes spaces around a name, but not around a password', async () => {
  openForm();
  await userEvent.fill(room, '  Kitchen ');
  await userEvent.fill(password, ' secret ');
  await userEvent.fill(again, ' secret ');

  await userEvent.click(sendButton);

  const values = { room: 'Kitchen', password: ' secret ', again: ' secret ', port: 8080 };
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith(values));
});

test('a field that the user has emptied is submitted as an empty text', async () => {
  openForm({ initialValues: complete });
  await expect.element(port).toHaveValue('8080');

  await userEvent.fill(port, '');
  await userEvent.click(sendButton);

  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ ...complete, port: '' }));
});

test('a field shows no error while the user is still typing', async () => {
  openForm();

  await userEvent.fill(room, '  a  ');
  await expect.element(page.getByText('Too short')).not.toBeInTheDocument();

  await userEvent.click(password);
  await expect.element(page.getByText('Too short')).toBeVisible();
  await expect.element(room).toHaveAccessibleDescription('Too short');
});

test('a field shows no error before the user has reached it', async () => {
  openForm();

  await userEvent.fill(password, 'secret');
  await userEvent.fill(again, 'secret');

  await expect.element(page.getByText('A name is needed')).not.toBeInTheDocument();
});

describe('if the two passwords differ', () => {
  beforeEach(async () => {
    openForm({ initialValues: { ...complete, password: 'secret', again: '' } });
    await userEvent.fill(again, 'other');
  });

  test('the error disappears when the first one is changed to match', async () => {
    await userEvent.click(room);
    await expect.element(page.getByText('Not the same')).toBeVisible();

    await userEvent.fill(password, 'other');

    await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
  });

  test('the return key doesn’t submit the form until they are the same', async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(sendButton).toBeDisabled();
    expect(onSubmit).not.toHaveBeenCalled();

    await userEvent.fill(again, 'secret');
    await expect.element(sendButton).toBeEnabled();
    await userEvent.click(again);
    await userEvent.keyboard('{Enter}');
    await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledOnce());
  });
});

test('a press on the button of an empty form shows what is missing', async () => {
  openForm();
  await expect.element(sendButton).toBeEnabled();

  await userEvent.click(sendButton);

  await expect.element(page.getByText('A name is needed')).toBeVisible();
  await expect.element(sendButton).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
});

test('with `validateOnMount`, an empty form can’t be submitted at all', async () => {
  openForm({ validateOnMount: true });

  await expect.element(sendButton).toBeDisabled();
});

test.each([
  ['the name of the room', { initialValues: complete, title: 'Kitchen' }],
  ['"Confirm" if the room has no name', { initialValues: empty, title: 'Confirm' }],
])('the question before a room is removed has the title %s', async (_, { initialValues, title }) => {
  openForm({ initialValues });

  await userEvent.click(removeButton);

  await expect.element(page.getByRole('alertdialog', { name: title })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'No' })); // closes the question before the next test
});

/** Opens a form for a room, two passwords that have to be the same, and a port. */
const openForm = (options: Partial<AppFormProps<Record<string, unknown>>> = {}) =>
  renderInKit(
    <AppForm initialValues={empty} validationSchema={validationSchema} onSubmit={onSubmit} {...options}>
      <AppFormInput name="room" label="Room" />
      <AppFormInput name="password" label="Password" />
      <AppFormInput name="again" label="Again" submitOnEnter />
      <AppFormInput name="port" label="Port" />
      <AppSubmitButton text="Send" disableWhenInvalid />
      <AppConfirmationButton name="room" text="Remove" />
    </AppForm>,
  );
