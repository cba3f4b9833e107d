import { z } from 'zod';

/** What a person types for a port or a channel; the message is for an empty field. */
export const portSchema = (required: string) =>
  z.string(required).pipe(z.coerce.number<string>().int().min(1).max(65_535));
