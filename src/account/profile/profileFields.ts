import { z } from 'zod';
import { PASSWORD_LENGTH } from '#/core/account/passwordLength';
import { i18n } from '#/i18n/i18n';
import { createName } from '../signIn/accountFields';

// Messages are functions, so that they are in the app's language at the time of the validation.
const createMessage = (key: string, values?: Record<string, unknown>) => ({
  error: () => i18n.t(key, values),
});

const tooShort = createMessage('profile:error:name_char');

export const profileSchema = z.object({
  firstName: createName(createMessage('profile:error:first_name'), tooShort),
  lastName: createName(tooShort, tooShort).optional(),
});

const oldPasswordMissing = createMessage('change_password:error_old_password_required');

export const newPasswordSchema = z
  .object({
    // Sent as typed, because a password can contain spaces. It can't consist only of spaces.
    oldPassword: z.string(oldPasswordMissing).regex(/\S/, oldPasswordMissing),
    newPassword: z
      .string(createMessage('change_password:error_new_password_required'))
      .min(PASSWORD_LENGTH, createMessage('profile:error:passwordLength', { length: PASSWORD_LENGTH })),
    verifyPassword: z.string(createMessage('change_password:verify_password:required')),
  })
  .refine(({ newPassword, verifyPassword }) => newPassword === verifyPassword, {
    path: ['verifyPassword'],
    ...createMessage('change_password:verify_password:match'),
    // Compares the passwords even while other fields are invalid.
    when: ({ value }) => Boolean((value as { verifyPassword?: string }).verifyPassword),
  });
