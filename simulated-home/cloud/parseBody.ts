import { z } from 'zod';
import { HttpError } from '../server/httpRouter.ts';

/** What a request says, or the refusal of a request that says something else. */
export function parseBody<T>(schema: z.ZodType<T>, body: unknown): T {
  const { success, data, error } = schema.safeParse(body);
  if (success) return data;
  throw new HttpError(400, 'Bad request', { statusCode: 400, message: z.prettifyError(error) });
}
