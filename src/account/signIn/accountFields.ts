import { z } from 'zod';
import { PASSWORD_LENGTH } from '#/core/account/passwordLength';
import { i18n } from '#/i18n/i18n';

// Messages are functions, so that they are in the app's language at the time of the validation.
const createMessage = (key: string, values?: Record<string, unknown>) => ({
  error: () => i18n.t(`register:error:${key}`, values),
});

/**
 * Converts the domain to ASCII: "müller.de" becomes "xn--mller-kva.de". Only Chrome's e-mail field does this itself.
 */
const withAsciiDomain = (address: string) =>
  address.replace(/(?<=@)[\p{L}\p{M}\d.-]+$/u, (domain) => {
    const url = `http://${domain}`;
    return /[^ -~]/.test(domain) && URL.canParse(url) ? new URL(url).hostname : domain;
  });

/**
 * Whether a text is an e-mail address. Zod's pattern rejects some characters that are valid before the "@", such as the
 * "&" in "tom&lisa". They are replaced by "_", which the pattern accepts before the "@" but not in the domain.
 */
const isAddress = (text: string) => z.regexes.email.test(text.replace(/[!#$%&*/=?^`{|}~]/g, '_'));

/** An e-mail address, without the spaces that the keyboard's suggestions add. */
export const email = z
  .string(createMessage('emailRequired'))
  .trim()
  .min(1, { ...createMessage('emailRequired'), abort: true })
  .transform(withAsciiDomain)
  .refine(isAddress, createMessage('validEmail'));

export const password = z
  .string(createMessage('passwordRequired'))
  .min(PASSWORD_LENGTH, createMessage('passwordLength', { length: PASSWORD_LENGTH }));

type Message = ReturnType<typeof createMessage>;

/** Creates the schema of a name. Names are stored as typed, including spaces, but can't consist only of spaces. */
export const createName = (missing: Message, tooShort: Message) =>
  z
    .string(missing)
    .regex(/\S/, { ...missing, abort: true })
    .min(2, tooShort);

const name = createName(createMessage('nameRequired'), createMessage('nameChar'));

export const loginSchema = z.object({ email, password });
export const registrationSchema = z.object({
  firstName: name,
  lastName: name.optional(),
  email,
  password,
});
export const passwordResetSchema = z.object({ email });
