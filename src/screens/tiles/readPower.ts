/** The reported "on" or "off"; some devices report it inside a record. */
export const readPower = (value: unknown): unknown =>
  value !== null && typeof value === 'object' && 'status' in value ? value.status : value;
