import { z } from 'zod';
import { HttpError } from '../server/httpRouter.ts';

/** Returns a request's data. Throws a 400 error if the data doesn't match the schema. */
export function parseBody<T>(schema: z.ZodType<T>, body: unknown): T {
  const { success, data, error } = schema.safeParse(body);
  if (success) return data;
  throw new HttpError(400, 'Bad request', { statusCode: 400, message: z.prettifyError(error) });
}
