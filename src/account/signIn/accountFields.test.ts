/*
 * Checks which addresses the account schemas accept, and in which form they hand them on to be
 * sent.
 */
import { expect, test } from 'vitest';
import { loginSchema, passwordResetSchema, registrationSchema } from './accountFields';

/**
 * The password is valid, so the address alone decides the result.
 */
const parseLogin = (email: string) => loginSchema.safeParse({ email, password: 'long enough' });

test.each([
  ['Kim.Lee+home@GMail.COM', 'Kim.Lee+home@GMail.COM'],
  ['tom&lisa@example.com', 'tom&lisa@example.com'],
  // Chrome converts the domain itself. All other browsers return it as typed.
  ['Info@Müller.de', 'Info@xn--mller-kva.de'],
])('the address "%s" is sent as %s', (typed, sent) => {
  expect(parseLogin(typed).data?.email).toBe(sent);
});

// The reasons differ: two dots in a row, no top-level domain, "&" in the domain, a path after it,
// and an umlaut before the "@".
test.each(['kim..lee@gmail.com', 'kim@gmail', 'kim@gmail&.com', 'info@müller.de/post', 'müller@gmail.com'])(
  'the address "%s" is refused',
  (typed) => {
    expect(parseLogin(typed).success).toBe(false);
  },
);

// The keyboard's suggestions end with a space.
test.each([
  ['login', loginSchema],
  ['registration', registrationSchema],
  ['new password', passwordResetSchema],
])('the form for a %s ignores spaces around the address', (_, schema) => {
  // The last name is optional, and the schemas drop fields they don't know, so one object suits
  // all three.
  const fields = { firstName: 'Kim', email: ' kim@tovra.example ', password: 'long enough' };
  expect(schema.safeParse(fields).data?.email).toBe('kim@tovra.example');
});
