import { z } from 'zod';
import type { Effect } from '#/devices/effects/effect';

/** An optional field; a value of another kind counts as none. */
export const maybe = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined);

/** Anything that does not say `success` is none; a refusal may say why. */
export const successSchema = z
  .looseObject({ success: maybe(z.boolean()), code: maybe(z.string()), error: z.unknown().optional() })
  .catch({});
export type SuccessAnswer = z.infer<typeof successSchema>;

/** The list goes back to the cloud as it came; which of them the app can use, their slice tells. */
export const effectListSchema = z
  .array(z.looseObject({}))
  .transform((effects) => effects as unknown as Effect[]);
