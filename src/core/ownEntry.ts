/**
 * Returns a map's entry for a key that comes from outside the app. A key such as "constructor" must not return an
 * inherited property.
 */
export const ownEntry = <T>(
  map: Record<string, T>,
  key: string | number | null | undefined,
): T | undefined => (key !== null && key !== undefined && Object.hasOwn(map, key) ? map[key] : undefined);
