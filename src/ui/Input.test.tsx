import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Input } from './Input';
import { renderInKit } from './kitPage/renderInKit';
import { button } from './testing/button';

test('a password is hidden while it is typed, until the user presses the button with the eye', async () => {
  renderInKit(<PasswordField />);
  const field = page.getByPlaceholder('Password');
  const eye = button('password'); // its name for screen readers

  await userEvent.type(field, 's');
  await expect.element(field).toHaveAttribute('type', 'password');
  await userEvent.type(field, 'ecret');
  await expect.element(field).toHaveValue('secret');
  await expect.element(field).toHaveAttribute('type', 'password');

  await userEvent.click(eye);
  await expect.element(field).not.toHaveAttribute('type', 'password');

  await userEvent.click(eye);
  await expect.element(field).toHaveAttribute('type', 'password');
});

function PasswordField() {
  const [value, setValue] = useState('');
  return <Input placeholder="Password" value={value} onChangeText={setValue} secureTextEntry />;
}
