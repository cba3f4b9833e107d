import type { PayloadAction } from '@reduxjs/toolkit';

/** The reducers of a slice that keeps whole records by id: an update replaces, it does not merge. */
export function recordMapReducers<R extends { id: string | number }>() {
  type Records = Record<R['id'], R>;
  const empty = {} as Records;
  return {
    put: (state: Records, { payload }: PayloadAction<R>) => {
      state[payload.id as R['id']] = payload;
    },
    drop: (state: Records, { payload: id }: PayloadAction<R['id']>) => {
      delete state[id];
    },
    replaceAll: (_state: Records, { payload }: PayloadAction<Records>) => payload,
    reset: () => empty,
  };
}
