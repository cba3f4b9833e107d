import type { UnknownAction } from '@reduxjs/toolkit';

/**
 * The store's state. Each slice adds itself where it is defined:
 * `declare module '#/core/store/storeAccess' { interface StoreState { devices: DevicesState } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: slices fill it by declaration merging
export interface StoreState {}

export interface StoreAccess {
  getState(): StoreState;
  dispatch<A extends UnknownAction>(action: A): A;
  subscribe(listener: () => void): () => void;
}

let store: StoreAccess | null = null;

/** Called once by the store itself. Tests provide a small store of their own. */
export function provideStore(access: StoreAccess): void {
  store = access;
}

function requireStore(): StoreAccess {
  if (!store) throw new Error('The store has not been created yet');
  return store;
}

/** Components use the hooks of react-redux instead. */
export const getState = (): StoreState => requireStore().getState();
export const dispatch = <A extends UnknownAction>(action: A): A => requireStore().dispatch(action);
export const subscribeToStore = (listener: () => void): (() => void) => requireStore().subscribe(listener);
