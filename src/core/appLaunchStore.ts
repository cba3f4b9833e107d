import { create } from 'zustand';

/** Changes from "idle" to "loaded" when the first fetch of the user's settings has either succeeded or failed. */
export type UserSettingsReadyState = 'idle' | 'loaded' | 'cleanedAfterLogout';

interface AppLaunchStore {
  userSettingsReadyState: UserSettingsReadyState;
  setUserSettingsReadyState(state: UserSettingsReadyState): void;
}

export const useAppLaunchStore = create<AppLaunchStore>()((set) => ({
  userSettingsReadyState: 'idle',
  setUserSettingsReadyState: (userSettingsReadyState) => set({ userSettingsReadyState }),
}));
