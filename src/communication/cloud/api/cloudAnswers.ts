import { z } from 'zod';
import type { AccountState, UserProfile } from '#/core/account/accountSlice';
import type { FilterInfo, RoutineInfo } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';

/** An optional field; a value of another kind counts as none. */
const maybe = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined);

export const registeredDeviceSchema = z.looseObject({ id: z.string().min(1) });

/** What the cloud last heard of a device. */
const systemInfoSchema = z.looseObject({
  /** The device's local id. */
  device_id: z.string(),
  app_ver: maybe(z.string()),
  local: maybe(z.looseObject({ ip_address: maybe(z.string()) })),
});
export const systemInfoListSchema = z.array(systemInfoSchema);
export type BatchSystemInfo = z.infer<typeof systemInfoSchema>;

export const batchAnswerSchema = z.looseObject({
  firstCommandResponse: maybe(
    z.array(
      z.looseObject({
        deviceId: z.string(),
        routines: maybe(z.array(z.looseObject({ id: z.number() }) as unknown as z.ZodType<RoutineInfo>)),
      }),
    ),
  ),
});
export type BatchAnswer = z.infer<typeof batchAnswerSchema>;

export const legalTextSchema = z.looseObject({
  version: z.string(),
  /** Markdown. */
  content: z.string(),
});
export type LegalText = z.infer<typeof legalTextSchema>;

/** Anything that does not say `success` is none; a refusal may say why. */
export const successSchema = z
  .looseObject({ success: maybe(z.boolean()), code: maybe(z.string()), error: z.unknown().optional() })
  .catch({});
export type SuccessAnswer = z.infer<typeof successSchema>;

export const alexaUrlsSchema = z.looseObject({ url: maybe(z.string()), fallbackUrl: maybe(z.string()) });
export type AlexaLinkingUrls = z.infer<typeof alexaUrlsSchema>;

export const alexaStatusSchema = z.looseObject({
  /** "LINKED", or not linked. */
  accountLink: maybe(z.looseObject({ status: maybe(z.string()) })),
});
export type AlexaLinkingStatus = z.infer<typeof alexaStatusSchema>;

export const loginSchema = z.looseObject({ accountToken: z.string().min(1) });
export type LoginAnswer = z.infer<typeof loginSchema>;

const profileFields = {
  id: maybe(z.string()),
  firstName: maybe(z.string()),
  lastName: maybe(z.string()),
  email: maybe(z.string()),
  locale: maybe(z.string()),
  smoId: maybe(z.string()),
};

export const profileSchema: z.ZodType<UserProfile> = z.looseObject({
  ...profileFields,
  isConfirmedEmail: z.boolean().catch(false),
});

/** Laid over the stored profile, so that what the answer leaves out must stay out. */
export const profileUpdateSchema: z.ZodType<Partial<UserProfile>> = z.looseObject({
  ...profileFields,
  isConfirmedEmail: maybe(z.boolean()),
});

/** The answer to a registration takes the place of the whole account record. */
export const accountSchema: z.ZodType<AccountState> = z.looseObject({
  accountToken: z.string().min(1),
  user: profileSchema,
  terms: z.boolean().catch(false),
  isLoading: z.boolean().catch(false),
});

export const filterInfoSchema: z.ZodType<FilterInfo> = z.looseObject({
  validUntil: maybe(z.string()),
  modelNo: maybe(z.string()),
});

/** Effects go back to the devices as they came, so their other fields are not looked at. */
export const effectListSchema = z
  .array(z.looseObject({ id: z.number() }))
  .transform((effects) => effects as unknown as Effect[]);
