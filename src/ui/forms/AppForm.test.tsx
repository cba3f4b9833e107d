import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppConfirmationButton } from './AppConfirmationButton';
import { AppForm, type AppFormProps } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

const empty: Record<string, unknown> = { room: '', password: '', again: '', port: 8080 };
const complete = { room: 'Kitchen', password: 'secret', again: 'secret', port: 8080 };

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

test('trims names on submit, but not passwords', async () => {
  openForm();
  await userEvent.fill(room, '  Kitchen ');
  await userEvent.fill(password, ' secret ');
  await userEvent.fill(again, ' secret ');

  await userEvent.click(sendButton);

  const values = { room: 'Kitchen', password: ' secret ', again: ' secret ', port: 8080 };
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith(values));
});

test('submits an empty text for a field that the user has emptied', async () => {
  openForm({ initialValues: complete });
  await expect.element(port).toHaveValue('8080');

  await userEvent.fill(port, '');
  await userEvent.click(sendButton);

  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ ...complete, port: '' }));
});

test('shows an error only after the user has left the field', async () => {
  openForm();

  await userEvent.fill(password, 'secret');
  await userEvent.fill(again, 'secret');
  await expect.element(page.getByText('A name is needed')).not.toBeInTheDocument();

  await userEvent.fill(room, '  a  ');
  await expect.element(page.getByText('Too short')).not.toBeInTheDocument();

  await userEvent.click(password);
  await expect.element(page.getByText('Too short')).toBeVisible();
  await expect.element(room).toHaveAccessibleDescription('Too short');
});

test('removes an error as soon as a change in another field fixes it', async () => {
  openForm({ initialValues: { ...complete, again: '' } });
  await userEvent.fill(again, 'other');
  await userEvent.click(room);
  await expect.element(page.getByText('Not the same')).toBeVisible();

  await userEvent.fill(password, 'other');

  await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
});

test('an empty form counts as valid until the user tries to submit it', async () => {
  openForm();
  await expect.element(sendButton).toBeEnabled();

  await userEvent.click(sendButton);

  await expect.element(page.getByText('A name is needed')).toBeVisible();
  await expect.element(sendButton).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
});

test('with `validateOnMount`, an empty form is invalid from the start', async () => {
  openForm({ validateOnMount: true });

  await expect.element(sendButton).toBeDisabled();
});

test('the return key submits the form only if it is valid', async () => {
  openForm({ initialValues: { ...complete, again: '' } });
  await userEvent.fill(again, 'other');
  await userEvent.keyboard('{Enter}');
  await expect.element(sendButton).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();

  await userEvent.fill(again, 'secret');
  await expect.element(sendButton).toBeEnabled();
  await userEvent.click(again);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledOnce());
});

test.each([
  ['the value of the button’s field', { initialValues: complete, title: 'Kitchen' }],
  ['"Confirm" if that field is empty', { initialValues: empty, title: 'Confirm' }],
])('the title of a confirmation dialog is %s', async (_, { initialValues, title }) => {
  openForm({ initialValues });

  await userEvent.click(removeButton);

  await expect.element(page.getByRole('alertdialog', { name: title })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'No' }));
});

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
