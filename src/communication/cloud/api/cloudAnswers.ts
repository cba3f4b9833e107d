import { z } from 'zod';
import type { Effect } from '#/devices/effects/effect';

/** An optional field; a value of another kind counts as none. */
export const maybe = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined);

/** Anything that does not say `success` is none; a refusal may say why. */
export const successSchema = z
  .looseObject({ success: maybe(z.boolean()), code: maybe(z.string()), error: z.unknown().optional() })
  .catch({});
export type SuccessAnswer = z.infer<typeof successSchema>;

/** Effects go back to the devices as they came, so their other fields are not looked at. */
export const effectListSchema = z
  .array(z.looseObject({ id: z.number() }))
  .transform((effects) => effects as unknown as Effect[]);
