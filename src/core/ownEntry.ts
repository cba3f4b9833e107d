/** The entry of a map whose key came from outside: "constructor" names nothing. */
export const ownEntry = <T>(
  map: Record<string, T>,
  key: string | number | null | undefined,
): T | undefined => (key !== null && key !== undefined && Object.hasOwn(map, key) ? map[key] : undefined);
