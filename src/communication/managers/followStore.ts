import { getState, type StoreState, subscribeToStore } from '#/core/store/storeAccess';

/** Calls `onChange` whenever the selected value of the store changes. Returns a function that unsubscribes. */
export function followStore<T>(select: (state: StoreState) => T, onChange: (value: T) => void): () => void {
  let last = select(getState());
  return subscribeToStore(() => {
    const value = select(getState());
    if (value === last) return;
    last = value;
    onChange(value);
  });
}
