const withoutNumber = (name: string) => name.replace(/\d/g, '').trim();

/** Counts the records with the new record's name, with or without a number: "Kitchen 2" counts as "Kitchen". */
export const getDuplicatedNameListLength = (
  list: readonly { name: string }[],
  added: { name: string },
): number => list.filter(({ name }) => withoutNumber(name) === added.name).length;

export const getDuplicatedLabelListLength = (
  list: readonly { label: string }[],
  added: { label: string },
): number => list.filter(({ label }) => withoutNumber(label) === added.label).length;

/** Adds a number to the name, starting with `first`, so that no other record has the same name. */
export function numberName(list: readonly { name?: string }[], name: string, first: number): string {
  const taken = new Set(list.map((other) => other.name));
  let number = first;
  while (taken.has(`${name} ${number}`)) number++;
  return `${name} ${number}`;
}

/**
 * Returns the name for a new record. If others have the same name, it gets a number: the second "Kitchen" is
 * "Kitchen 2".
 */
export function numberDuplicate(list: readonly { name: string }[], name: string): string {
  const count = getDuplicatedNameListLength(list, { name });
  return count > 0 ? numberName(list, name, count + 1) : name;
}
