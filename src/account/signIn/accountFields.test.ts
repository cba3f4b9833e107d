import { expect, test } from 'vitest';
import { email } from './accountFields';

test.each([
  [' Kim.Lee+home@GMail.COM ', 'Kim.Lee+home@GMail.COM'],
  ['tom&lisa@example.com', 'tom&lisa@example.com'],
  // Chrome converts the domain itself. All other browsers return it as typed.
  ['Info@Müller.de', 'Info@xn--mller-kva.de'],
])('the address "%s" is sent as %s', (typed, sent) => {
  expect(email.safeParse(typed).data).toBe(sent);
});

test.each(['kim..lee@gmail.com', 'kim@gmail', 'kim@gmail&.com', 'info@müller.de/post', 'müller@gmail.com'])(
  'the address "%s" is refused',
  (typed) => {
    expect(email.safeParse(typed).success).toBe(false);
  },
);
