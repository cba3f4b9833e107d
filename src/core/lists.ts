type Nested<T> = readonly (T | Nested<T>)[];

export const flatten = <T>(list: Nested<T>): T[] =>
  (list as readonly unknown[]).flat(Number.POSITIVE_INFINITY) as T[];

export const nonNullable = <T>(value: T): value is NonNullable<T> => value !== null && value !== undefined;

export const truthy = <T>(value: T | false | 0 | '' | null | undefined): value is T => !!value;

/** A filter that keeps the first element for each value under `key`. */
export const onlyUniqueByKey =
  <T>(key: keyof T) =>
  (element: T, index: number, list: readonly T[]): boolean =>
    list.findIndex((other) => other[key] === element[key]) === index;

export const getUniqueObjectsFromArrayByProperty = <T>(list: readonly T[], key: keyof T): T[] =>
  list.filter(onlyUniqueByKey(key));
