import { expect, test } from 'vitest';
import { email } from './accountFields';

const REFUSED = undefined;

test.each([
  [' Kim.Lee+home@GMail.COM ', 'Kim.Lee+home@GMail.COM'],
  ['tom&lisa@example.com', 'tom&lisa@example.com'],
  ['kim..lee@gmail.com', REFUSED],
  ['kim@gmail', REFUSED],
  ['kim@gmail&.com', REFUSED],
  // Chrome converts the domain itself. All other browsers return it as typed.
  ['Info@Müller.de', 'Info@xn--mller-kva.de'],
  ['info@müller.de/post', REFUSED],
  ['müller@gmail.com', REFUSED],
])('the address "%s" is sent as %s', (typed, sent) => {
  expect(email.safeParse(typed).data).toBe(sent);
});
