import { z } from 'zod';

const [LOWEST, HIGHEST] = [1, 65_535];
/** Needs no translation. */
const range = `${LOWEST} – ${HIGHEST}`;

/** What a person types for a port or a channel; the message is for an empty field. */
export const portSchema = (required: string) =>
  z.string(required).pipe(z.coerce.number<string>(range).int(range).min(LOWEST, range).max(HIGHEST, range));
