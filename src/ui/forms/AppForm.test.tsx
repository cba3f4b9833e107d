import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppConfirmationButton } from './AppConfirmationButton';
import { AppForm, type AppFormProps } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

const schema = z
  .object({
    room: z.string('A name is needed').trim().min(3, 'Too short'),
    password: z.string('A password is needed'),
    again: z.string('Please repeat it'),
    port: z.union([z.string(), z.number()]).optional(),
  })
  .refine(({ password, again }) => password === again, { path: ['again'], error: 'Not the same' });

const onSubmit = vi.fn();
beforeEach(() => {
  onSubmit.mockClear();
});

const empty: Record<string, unknown> = { room: '', password: '', again: '', port: 8080 };

const open = (options?: Partial<AppFormProps<Record<string, unknown>>>) =>
  renderInKit(
    <AppForm initialValues={empty} validationSchema={schema} onSubmit={onSubmit} {...options}>
      {Object.keys(empty).map((name) => (
        <AppFormInput key={name} name={name} label={name} submitOnEnter={name === 'again'} />
      ))}
      <AppSubmitButton text="Send" disableWhenInvalid />
      <AppConfirmationButton name="room" text="Remove" />
    </AppForm>,
  );
const field = (name: string) => page.getByLabelText(name, { exact: true });
const send = page.getByRole('button', { name: 'Send' });

test('trims names on submit, but not passwords, and keeps emptied fields', async () => {
  open();
  await expect.element(field('port')).toHaveValue('8080');
  await userEvent.fill(field('room'), '  Kitchen ');
  await userEvent.fill(field('password'), ' pass ');
  await userEvent.fill(field('again'), ' pass ');
  await userEvent.fill(field('port'), '');
  await userEvent.click(send);
  await vi.waitFor(() =>
    expect(onSubmit).toHaveBeenCalledExactlyOnceWith({
      room: 'Kitchen',
      password: ' pass ',
      again: ' pass ',
      port: '',
    }),
  );
});

test('shows an error after its field was left, and removes it when a change in another field fixes it', async () => {
  open();
  await userEvent.fill(field('password'), 'abcd');
  await userEvent.fill(field('again'), 'abc');
  await expect.element(page.getByText('A name is needed')).not.toBeInTheDocument();
  await userEvent.fill(field('room'), '  a  ');
  await expect.element(page.getByText('Too short')).not.toBeInTheDocument();
  await userEvent.click(field('password'));
  await expect.element(page.getByText('Too short')).toBeVisible();
  await expect.element(field('room')).toHaveAccessibleDescription('Too short');
  await userEvent.fill(field('room'), 'Attic');
  await expect.element(page.getByText('Not the same')).toBeVisible();
  await userEvent.fill(field('password'), 'abc');
  await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
});

test('is invalid from the start only with `validateOnMount`', async () => {
  open();
  await expect.element(send).toBeEnabled();
  await userEvent.click(send);
  await expect.element(page.getByText('A name is needed')).toBeVisible();
  await expect.element(send).toBeDisabled();
  open({ validateOnMount: true });
  await expect.element(send).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
});

test('the return key submits a form only if it is valid', async () => {
  open({ initialValues: { ...empty, room: 'Attic', password: 'a' } });
  await userEvent.fill(field('again'), 'b');
  await userEvent.keyboard('{Enter}');
  await expect.element(send).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.fill(field('again'), 'a');
  await expect.element(send).toBeEnabled();
  await userEvent.click(field('again'));
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledOnce());
});

test('the title of a confirmation dialog is the value of the button’s form field', async () => {
  open();
  await userEvent.click(page.getByRole('button', { name: 'Remove' }));
  await expect.element(page.getByRole('alertdialog', { name: 'Confirm' })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'No' }));
  await userEvent.fill(field('room'), 'Attic');
  await userEvent.click(page.getByRole('button', { name: 'Remove' }));
  await expect.element(page.getByRole('alertdialog', { name: 'Attic' })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'No' }));
});
