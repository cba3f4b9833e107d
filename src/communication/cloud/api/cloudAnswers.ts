import { z } from 'zod';
import { isRecord } from '#/core/isRecord';
import { maybe } from '#/core/maybe';
import { repairEffects } from '#/devices/effects/effectReader';

/** Whether a request was accepted, which is unknown if `success` is missing. A refusal may contain the reason. */
export const successSchema = z
  .looseObject({ success: maybe(z.boolean()), code: maybe(z.string()), error: z.unknown().optional() })
  .catch({});
export type SuccessAnswer = z.infer<typeof successSchema>;

/**
 * Reads the answer to a change that wasn't refused. Some clouds only answer with a word, or with nothing, which counts
 * as a success.
 */
export const readSuccess = (answer: unknown): SuccessAnswer =>
  isRecord(answer) ? successSchema.parse(answer) : { success: !Array.isArray(answer) };

export const effectListSchema = z.array(z.unknown()).transform(repairEffects);
