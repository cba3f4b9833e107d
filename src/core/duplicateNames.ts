const withoutNumber = (name: string) => name.replace(/\d/g, '').trim();

/** How many records were named like the new one, a number aside: "Kitchen 2" counts for "Kitchen". */
export const getDuplicatedNameListLength = (
  list: readonly { name: string }[],
  added: { name: string },
): number => list.filter(({ name }) => withoutNumber(name) === added.name).length;

export const getDuplicatedLabelListLength = (
  list: readonly { label: string }[],
  added: { label: string },
): number => list.filter(({ label }) => withoutNumber(label) === added.label).length;

/** The name with the first number from this one on that no other record has. */
export function numberName(list: readonly { name?: string }[], name: string, first: number): string {
  const taken = new Set(list.map((other) => other.name));
  let number = first;
  while (taken.has(`${name} ${number}`)) number++;
  return `${name} ${number}`;
}

/** What a new record is called beside others of its name: the second "Kitchen" is "Kitchen 2". */
export function numberDuplicate(list: readonly { name: string }[], name: string): string {
  const count = getDuplicatedNameListLength(list, { name });
  return count > 0 ? numberName(list, name, count + 1) : name;
}
