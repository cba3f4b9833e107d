import { createSelectorCreator, weakMapMemoize } from '@reduxjs/toolkit';

const sameItems = (before: unknown, after: unknown): boolean =>
  Array.isArray(before) &&
  Array.isArray(after) &&
  before.length === after.length &&
  before.every((item, index) => item === after[index]);

/** Like `createSelector`, for results that are lists: a list with the same members stays the same object. */
export const createListSelector = createSelectorCreator({
  memoize: weakMapMemoize,
  memoizeOptions: { resultEqualityCheck: sameItems },
});

/** The entry of a map whose key came from outside: "constructor" names nothing. */
export const ownEntry = <T>(
  map: Record<string, T>,
  key: string | number | null | undefined,
): T | undefined => (key !== null && key !== undefined && Object.hasOwn(map, key) ? map[key] : undefined);
