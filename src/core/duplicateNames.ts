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
