import type { z } from 'zod';

/** An optional field; a value of another kind counts as none. */
export const maybe = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined);
