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
