import type { z } from 'zod';

/** An optional field. An invalid value counts as missing. */
export const maybe = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined);
