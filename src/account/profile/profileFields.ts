import { z } from 'zod';
import { PASSWORD_LENGTH } from '#/core/account/passwordLength';
import { i18n } from '#/i18n/i18n';
import { createName } from '../signIn/accountFields';

// Messages are functions: they speak the language of the moment in which the field is checked.
const say = (key: string, values?: Record<string, unknown>) => ({ error: () => i18n.t(key, values) });

const tooShort = say('profile:error:name_char');

export const profileSchema = z.object({
  firstName: createName(say('profile:error:first_name'), tooShort),
  lastName: createName(tooShort, tooShort).optional(),
});

const oldPasswordMissing = say('change_password:error_old_password_required');

export const newPasswordSchema = z
  .object({
    // Sent as typed: blanks may belong to a password, but are not all of it.
    oldPassword: z.string(oldPasswordMissing).regex(/\S/, oldPasswordMissing),
    newPassword: z
      .string(say('change_password:error_new_password_required'))
      .min(PASSWORD_LENGTH, say('profile:error:passwordLength', { length: PASSWORD_LENGTH })),
    verifyPassword: z.string(say('change_password:verify_password:required')),
  })
  .refine(({ newPassword, verifyPassword }) => newPassword === verifyPassword, {
    path: ['verifyPassword'],
    ...say('change_password:verify_password:match'),
    // Also while other fields are still wrong.
    when: ({ value }) => Boolean((value as { verifyPassword?: string }).verifyPassword),
  });
