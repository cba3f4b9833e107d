import { z } from 'zod';
import { PASSWORD_LENGTH } from '#/core/account/passwordLength';
import { i18n } from '#/i18n/i18n';

// Messages are functions: they speak the language of the moment in which the field is checked.
const say = (key: string, values?: Record<string, unknown>) => ({
  error: () => i18n.t(`register:error:${key}`, values),
});

/** Answered without the blanks that a keyboard's suggestion leaves behind. */
export const email = z
  .string(say('emailRequired'))
  .trim()
  .min(1, { ...say('emailRequired'), abort: true })
  .pipe(z.email(say('validEmail')));

export const password = z
  .string(say('passwordRequired'))
  .min(PASSWORD_LENGTH, say('passwordLength', { length: PASSWORD_LENGTH }));

type Message = ReturnType<typeof say>;

/** Taken as typed; blanks may belong to a name, but are not all of it. */
export const createName = (missing: Message, tooShort: Message) =>
  z
    .string(missing)
    .regex(/\S/, { ...missing, abort: true })
    .min(2, tooShort);

const name = createName(say('nameRequired'), say('nameChar'));

export const loginSchema = z.object({ email, password });
export const registrationSchema = z.object({
  firstName: name,
  lastName: name.optional(),
  email,
  password,
});
export const passwordResetSchema = z.object({ email });
