import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Input } from './Input';
import { renderInKit } from './kitPage/renderInKit';

test('a password is hidden from its first letter until the eye is pressed', async () => {
  renderInKit(<PasswordField />);
  const field = page.getByPlaceholder('Password');
  const eye = page.getByRole('button', { name: 'password' });

  await userEvent.type(field, 'secret');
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
