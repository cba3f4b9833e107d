/*
 * Operates `AppForm` through its inputs and submit button, and checks which values reach
 * `onSubmit`, when a field shows its error and when the button is disabled. Validation is
 * asynchronous, so the tests wait for a visible result before they check that `submit` wasn't
 * called.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppForm, type AppFormProps } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

/** The rules of a form for a room. Its name is needed, and spaces around it are removed. Its floor can be empty. */
const rules = z.object({
  name: z.string('A name is needed').trim().min(3, 'At least 3 letters'),
  floor: z.union([z.string(), z.number()]).optional(),
});

/**
 * `options` comes last, so a test can replace the default props. Because of `disableWhenInvalid`,
 * the button's disabled state tells whether the form counts as valid.
 */
const openForm = (options: Partial<AppFormProps<Record<string, unknown>>> = {}) =>
  renderInKit(
    <AppForm initialValues={{ name: '', floor: '' }} validationSchema={rules} onSubmit={submit} {...options}>
      <AppFormInput name="name" label="Name" />
      <AppFormInput name="floor" label="Floor" />
      <AppSubmitButton text="Send" disableWhenInvalid />
    </AppForm>,
  );

/**
 * Locators search the page at each use, so they can be defined before a form is rendered.
 */
const name = page.getByLabelText('Name');
const floor = page.getByLabelText('Floor');
const sendButton = page.getByRole('button', { name: 'Send' });

const submit = vi.fn();
// Runs before the `beforeEach` of the nested block, too, so each test counts its calls from zero.
beforeEach(() => {
  submit.mockClear();
});

test('spaces are removed only from the field whose rule says so', async () => {
  openForm();
  await userEvent.fill(name, '  Kitchen ');
  await userEvent.fill(floor, ' 2 ');

  await userEvent.click(sendButton);

  // The name comes from the schema's output. The floor keeps its spaces because its rule has no
  // `trim`.
  await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith({ name: 'Kitchen', floor: ' 2 ' }));
});

test('a field that the user has emptied is submitted as an empty text', async () => {
  openForm({ initialValues: { name: 'Kitchen', floor: 2 } });
  await expect.element(floor).toHaveValue('2');

  await userEvent.fill(floor, '');
  await userEvent.click(sendButton);

  // `AppForm` removes empty texts before the schema sees them, so the parsed result is just `{
  // name: 'Kitchen' }`. The floor's empty text comes from the form's own values, which are merged
  // with that result.
  await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith({ name: 'Kitchen', floor: '' }));
});

test('a field shows its error only after the user has left it', async () => {
  openForm();

  // Without its spaces, this is one letter, and the rule needs three. The change validates the
  // form, but the field doesn't count as touched yet.
  await userEvent.fill(name, '  a  ');
  await expect.element(sendButton).toBeDisabled(); // the form has found the error
  await expect.element(page.getByText('At least 3 letters')).not.toBeInTheDocument();

  await userEvent.click(floor);
  await expect.element(page.getByText('At least 3 letters')).toBeVisible();
  await expect.element(name).toHaveAccessibleDescription('At least 3 letters');
});

test('a field shows no error before the user has reached it', async () => {
  openForm();

  await userEvent.fill(floor, '2');
  await userEvent.tab(); // leaves the floor

  await expect.element(sendButton).toBeDisabled(); // the form has found that the name is missing
  await expect.element(page.getByText('A name is needed')).not.toBeInTheDocument();
});

test('a press on the button of an empty form shows what is missing', async () => {
  openForm();
  // Nothing has validated the form yet, so it counts as valid and the first press is possible.
  await expect.element(sendButton).toBeEnabled();

  await userEvent.click(sendButton);

  // After an attempt to submit, every field counts as touched, so the error appears although the
  // user was never in this one.
  await expect.element(page.getByText('A name is needed')).toBeVisible();
  await expect.element(sendButton).toBeDisabled(); // until the user has entered a name
  expect(submit).not.toHaveBeenCalled();
});

test('the button of an empty form is disabled from the start with `validateOnMount`', async () => {
  openForm({ validateOnMount: true });

  await expect.element(sendButton).toBeDisabled();
});

const passwordRules = z
  .object({ password: z.string(), again: z.string() })
  .refine(({ password, again }) => password === again, { path: ['again'], error: 'Not the same' });

describe('a form in which the user repeats the password "secret" as "other"', () => {
  const password = page.getByLabelText('Password');
  const again = page.getByLabelText('Again');

  beforeEach(async () => {
    renderInKit(
      <AppForm
        initialValues={{ password: 'secret', again: '' }}
        validationSchema={passwordRules}
        onSubmit={submit}
      >
        <AppFormInput name="password" label="Password" />
        <AppFormInput name="again" label="Again" submitOnEnter />
        <AppSubmitButton text="Send" disableWhenInvalid />
      </AppForm>,
    );
    // Leaves the focus in `again`. A click on the other field then makes it touched, and the
    // return key is pressed in it.
    await userEvent.fill(again, 'other');
  });

  it('shows an error until the password is changed to "other", too', async () => {
    await userEvent.click(password);
    await expect.element(page.getByText('Not the same')).toBeVisible();

    await userEvent.fill(password, 'other');

    await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
  });

  it('isn’t submitted by the return key until both are the same', async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(sendButton).toBeDisabled();
    expect(submit).not.toHaveBeenCalled();

    await userEvent.fill(again, 'secret');
    // Waits until the new text is validated. The input ignores the return key as long as the form
    // counts as invalid.
    await expect.element(sendButton).toBeEnabled();
    await userEvent.keyboard('{Enter}');

    const submitted = { password: 'secret', again: 'secret' };
    await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith(submitted));
  });
});
