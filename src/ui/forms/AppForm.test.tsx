import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppForm, type AppFormProps } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

/** Opens a form for a room, two passwords that have to be the same, and a port. */
const openForm = (options: Partial<AppFormProps<Record<string, unknown>>> = {}) =>
  renderInKit(
    <AppForm initialValues={empty} validationSchema={validationSchema} onSubmit={onSubmit} {...options}>
      <AppFormInput name="room" label="Room" />
      <AppFormInput name="password" label="Password" />
      <AppFormInput name="again" label="Again" submitOnEnter />
      <AppFormInput name="port" label="Port" />
      <AppSubmitButton text="Send" disableWhenInvalid />
    </AppForm>,
  );

const empty: Record<string, unknown> = { room: '', password: '', again: '', port: 8080 };
const complete = { room: 'Kitchen', password: 'secret', again: 'secret', port: 8080 };

const room = page.getByLabelText('Room');
const password = page.getByLabelText('Password');
const again = page.getByLabelText('Again');
const port = page.getByLabelText('Port');
const sendButton = page.getByRole('button', { name: 'Send' });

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
  await expect.element(sendButton).toBeDisabled(); // the form has found the error
  await expect.element(page.getByText('At least 3 letters')).not.toBeInTheDocument();

  await userEvent.click(password);
  await expect.element(page.getByText('At least 3 letters')).toBeVisible();
  await expect.element(room).toHaveAccessibleDescription('At least 3 letters');
});

test('a field shows no error before the user has reached it', async () => {
  openForm();

  await userEvent.fill(password, 'secret');
  await userEvent.fill(again, 'secret');

  await expect.element(sendButton).toBeDisabled(); // the form has found that the name is missing
  await expect.element(page.getByText('A name is needed')).not.toBeInTheDocument();
});

describe('if the user repeats the password "secret" as "other"', () => {
  beforeEach(async () => {
    openForm({ initialValues: { ...complete, again: '' } });
    await userEvent.fill(again, 'other');
  });

  test('the error disappears when the password is changed to "other"', async () => {
    await userEvent.click(room);
    await expect.element(page.getByText('Not the same')).toBeVisible();

    await userEvent.fill(password, 'other');

    await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
  });

  test('the return key doesn’t submit the form until both are the same', async () => {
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
  await expect.element(sendButton).toBeDisabled(); // until the errors are corrected
  expect(onSubmit).not.toHaveBeenCalled();
});

test('the button of an empty form is disabled from the start with `validateOnMount`', async () => {
  openForm({ validateOnMount: true });

  await expect.element(sendButton).toBeDisabled();
});

const validationSchema = z
  .object({
    // "A name is needed" is also the error of an empty field, because the form checks an empty text like a missing one.
    room: z.string('A name is needed').trim().min(3, 'At least 3 letters'),
    password: z.string('A password is needed'),
    again: z.string('Please repeat it'),
    port: z.union([z.string(), z.number()]).optional(),
  })
  .refine(({ password, again }) => password === again, { path: ['again'], error: 'Not the same' });
