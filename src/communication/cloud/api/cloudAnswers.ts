import { z } from 'zod';
import { isRecord } from '#/core/isRecord';
import { maybe } from '#/core/maybe';
import { keepEffects } from '#/devices/effects/effectReader';

/** Anything that does not say `success` is none; a refusal may say why. */
export const successSchema = z
  .looseObject({ success: maybe(z.boolean()), code: maybe(z.string()), error: z.unknown().optional() })
  .catch({});
export type SuccessAnswer = z.infer<typeof successSchema>;

/** The answer to a change that was not refused: some clouds say no more than a word, or nothing. */
export const readSuccess = (answer: unknown): SuccessAnswer =>
  isRecord(answer) ? successSchema.parse(answer) : { success: !Array.isArray(answer) };

export const effectListSchema = z.array(z.unknown()).transform(keepEffects);
