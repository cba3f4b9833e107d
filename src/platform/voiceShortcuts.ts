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

/** A shortcut that the user has given a phrase. */
export interface SavedShortcut {
  identifier: string;
  phrase: string;
  /** The record that it was made from. */
  options?: ShortcutRecord | null;
}

export interface VoiceShortcuts {
  getSavedShortcuts(): Promise<SavedShortcut[]>;
  /** Lets the service learn what the user does, so that it can offer it. */
  donate(record: ShortcutRecord): void;
  /** Replaces what this app suggests. */
  suggest(records: readonly ShortcutRecord[]): void;
  /** Opens the service's own dialog, in which the user saves, changes or removes the shortcut. */
  present(record: ShortcutRecord, onClose: () => void): void;
  /** Tells of every shortcut that the user speaks, with its `userInfo`; returns what ends that. */
  onShortcut(listener: (userInfo: unknown) => void): () => void;
  /** The shortcut that this app was started by. */
  getInitialShortcut(): Promise<{ userInfo?: unknown } | null>;
}

/** The phone's voice service; this phone offers none. */
export const voiceShortcuts = null as VoiceShortcuts | null;
