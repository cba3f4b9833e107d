import { z } from 'zod';

const [LOWEST, HIGHEST] = [1, 65_535];
/** The message for numbers out of range. It needs no translation. */
const range = `${LOWEST} – ${HIGHEST}`;

/** Validates a port or channel that the user has typed. `required` is the message for an empty field. */
export const portSchema = (required: string) =>
  z.string(required).pipe(z.coerce.number<string>(range).int(range).min(LOWEST, range).max(HIGHEST, range));
