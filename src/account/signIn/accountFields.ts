import { z } from 'zod';
import { PASSWORD_LENGTH } from '#/core/account/passwordLength';
import { i18n } from '#/i18n/i18n';

// Messages are functions: they speak the language of the moment in which the field is checked.
const say = (key: string, values?: Record<string, unknown>) => ({
  error: () => i18n.t(`register:error:${key}`, values),
});

/** "müller.de" as mail servers write it, "xn--mller-kva.de". Chrome's field does so by itself, others don't. */
const withPlainDomain = (address: string) =>
  address.replace(/(?<=@)[\p{L}\p{M}\d.-]+$/u, (domain) => {
    const url = `http://${domain}`;
    return /[^ -~]/.test(domain) && URL.canParse(url) ? new URL(url).hostname : domain;
  });

/** The usual pattern lacks signs such as that of "tom&lisa". A "_" stands in for them, which fits no domain either. */
const isAddress = (text: string) => z.regexes.email.test(text.replace(/[!#$%&*/=?^`{|}~]/g, '_'));

/** Answered without the blanks that a keyboard's suggestion leaves behind. */
export const email = z
  .string(say('emailRequired'))
  .trim()
  .min(1, { ...say('emailRequired'), abort: true })
  .transform(withPlainDomain)
  .refine(isAddress, say('validEmail'));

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
