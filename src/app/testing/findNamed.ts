/** Returns the record of a phone that has this name. Throws if there is none. */
export function findNamed<T extends { name?: string }>(records: readonly T[], name: string): T {
  const found = records.find((record) => record.name === name);
  if (!found) throw new Error(`There is no "${name}" on the phone`);
  return found;
}
