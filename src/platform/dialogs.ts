import { create } from 'zustand';

export interface DialogButton {
  text: string;
  onPress?(): void;
  style?: 'default' | 'cancel' | 'destructive';
}

export interface Dialog {
  id: number;
  title: string;
  message?: string;
  buttons: DialogButton[];
}

/** Dialogs waiting for an answer, oldest first; `DialogView` draws the first one. */
export const useDialogs = create<{ dialogs: Dialog[] }>(() => ({ dialogs: [] }));

let lastId = 0;

/**
 * Asks or tells the user something that cannot be overlooked. Without buttons there is an "OK".
 * Answers the dialog's id.
 */
export function showDialog(
  title: string,
  message?: string,
  buttons: DialogButton[] = [{ text: 'OK' }],
): number {
  const dialog: Dialog = { id: ++lastId, title, message, buttons };
  useDialogs.setState(({ dialogs }) => ({ dialogs: [...dialogs, dialog] }));
  return dialog.id;
}

/** Closes a dialog, then runs what its pressed button asks for. */
export function answerDialog(id: number, button?: DialogButton): void {
  useDialogs.setState(({ dialogs }) => ({ dialogs: dialogs.filter((dialog) => dialog.id !== id) }));
  button?.onPress?.();
}
