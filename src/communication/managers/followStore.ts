import { getState, type StoreState, subscribeToStore } from '#/core/store/storeAccess';

/** Tells every change of one value of the store. Answers how to stop that. */
export function followStore<T>(select: (state: StoreState) => T, tell: (value: T) => void): () => void {
  let last = select(getState());
  return subscribeToStore(() => {
    const value = select(getState());
    if (value === last) return;
    last = value;
    tell(value);
  });
}
