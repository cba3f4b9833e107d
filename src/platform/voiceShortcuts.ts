/** What the phone's voice service keeps of a shortcut, and offers to the user. */
export interface ShortcutRecord {
  activityType: string;
  title: string;
  /** Comes back when the user speaks the shortcut. */
  userInfo: object;
  keywords: readonly string[];
  /** Two records with the same one are the same shortcut. */
  persistentIdentifier: string;
  isEligibleForSearch: boolean;
  isEligibleForPrediction: boolean;
  suggestedInvocationPhrase: string;
  needsSave: boolean;
}

export interface VoiceShortcuts {
  /** Tells of every shortcut that the user speaks, with its `userInfo`; returns what ends that. */
  onShortcut(listener: (userInfo: unknown) => void): () => void;
  /** The shortcut that this app was started by. */
  getInitialShortcut(): Promise<{ userInfo?: unknown } | null>;
}

/** The phone's voice service; this phone offers none. */
export const voiceShortcuts = null as VoiceShortcuts | null;
