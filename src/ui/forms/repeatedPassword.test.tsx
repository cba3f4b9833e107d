/*
 * Checks a rule that compares two fields: the error belongs to the repeated password, but a
 * correction in either field removes it. Both tests start with "secret" and "other", and each
 * corrects a different one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderInKit } from '../kitPage/renderInKit';
import { AppForm } from './AppForm';
import { AppFormInput } from './AppFormInput';
import { AppSubmitButton } from './AppSubmitButton';

/**
 * The comparison runs only if both texts are present. An empty `again` is removed by `AppForm`
 * beforehand, so it fails as missing instead.
 */
const rules = z
  .object({ password: z.string(), again: z.string() })
  .refine(({ password, again }) => password === again, { path: ['again'], error: 'Not the same' });

describe('a form in which the user repeats the password "secret" as "other"', () => {
  const password = page.getByLabelText('Password');
  const again = page.getByLabelText('Again');
  const submit = vi.fn();

  beforeEach(async () => {
    submit.mockClear();
    renderInKit(
      <AppForm initialValues={{ password: 'secret', again: '' }} validationSchema={rules} onSubmit={submit}>
        <AppFormInput name="password" label="Password" />
        <AppFormInput name="again" label="Again" submitOnEnter />
        <AppSubmitButton text="Send" disableWhenInvalid />
      </AppForm>,
    );
    await userEvent.fill(again, 'other');
  });

  it('shows an error until the password is changed to "other", too', async () => {
    // Moves the focus out of `again`, which makes that field touched. Its error is hidden until
    // then.
    await userEvent.click(password);
    await expect.element(page.getByText('Not the same')).toBeVisible();

    // Each change validates the whole form, so the error of the other field goes away, too.
    await userEvent.fill(password, 'other');

    await expect.element(page.getByText('Not the same')).not.toBeInTheDocument();
  });

  it('isn’t submitted by the return key until both are the same', async () => {
    const sendButton = page.getByRole('button', { name: 'Send' });
    await userEvent.keyboard('{Enter}');
    await expect.element(sendButton).toBeDisabled();
    expect(submit).not.toHaveBeenCalled();

    await userEvent.fill(again, 'secret');
    // The return key would have no effect before the form counts as valid again.
    await expect.element(sendButton).toBeEnabled();
    await userEvent.keyboard('{Enter}');

    const submitted = { password: 'secret', again: 'secret' };
    await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith(submitted));
  });
});
