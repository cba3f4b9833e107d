import type { PayloadAction } from '@reduxjs/toolkit';

/** Returns the reducers of a slice that stores records by id. An update replaces the whole record. */
export function recordMapReducers<R extends { id: string | number }>() {
  type Records = Record<R['id'], R>;
  const empty = {} as Records;
  return {
    put: (state: Records, { payload }: PayloadAction<R>) => {
      state[payload.id as R['id']] = payload;
    },
    remove: (state: Records, { payload: id }: PayloadAction<R['id']>) => {
      delete state[id];
    },
    replaceAll: (_state: Records, { payload }: PayloadAction<Records>) => payload,
    reset: () => empty,
  };
}
