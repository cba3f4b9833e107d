/** A shortcut as the phone's voice service stores it and offers it to the user. */
export interface ShortcutRecord {
  activityType: string;
  title: string;
  /** Passed back to the app when the user says the shortcut's phrase. */
  userInfo: object;
  keywords: readonly string[];
  /** Records with the same identifier are the same shortcut. */
  persistentIdentifier: string;
  isEligibleForSearch: boolean;
  isEligibleForPrediction: boolean;
  suggestedInvocationPhrase: string;
  needsSave: boolean;
}

/** A shortcut to which the user has assigned a phrase. */
export interface SavedShortcut {
  identifier: string;
  phrase: string;
  /** The record that the shortcut was created from. */
  options?: ShortcutRecord | null;
}

export interface VoiceShortcuts {
  getSavedShortcuts(): Promise<SavedShortcut[]>;
  /** Reports a user's action to the service, so that the service can suggest it. */
  donate(record: ShortcutRecord): void;
  /** Replaces this app's suggestions. */
  suggest(records: readonly ShortcutRecord[]): void;
  /** Opens the service's own dialog, in which the user saves, changes or removes the shortcut. */
  present(record: ShortcutRecord, onClose: () => void): void;
  /**
   * Calls the listener with a shortcut's `userInfo` whenever the user says its phrase. Returns a function that
   * unsubscribes.
   */
  onShortcut(listener: (userInfo: unknown) => void): () => void;
  /** Returns the shortcut that has started the app, or null. */
  getInitialShortcut(): Promise<{ userInfo?: unknown } | null>;
}

/** Always null, since this phone has no voice service. */
export const voiceShortcuts = null as VoiceShortcuts | null;
