import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { appAsyncStorage } from './appStorage';

interface DebugStore {
  /** Whether to show technical details that users normally don't see. */
  isDebug: boolean;
  getIsDebugState(): boolean;
  toggleIsDebugState(): void;
}

/** The administrators' switch for technical details. */
export const useDebugStore = create<DebugStore>()(
  persist(
    (set, get) => ({
      isDebug: false,
      getIsDebugState: () => get().isDebug,
      toggleIsDebugState: () => set(({ isDebug }) => ({ isDebug: !isDebug })),
    }),
    {
      name: 'isDebug-state-storage',
      storage: createJSONStorage(() => appAsyncStorage),
      partialize: ({ isDebug }) => ({ isDebug }),
    },
  ),
);
