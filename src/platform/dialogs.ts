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

/** Open dialogs, oldest first. `DialogView` shows the first one. */
export const useDialogs = create<{ dialogs: Dialog[] }>(() => ({ dialogs: [] }));

let lastId = 0;

/** Shows a modal question or message, by default with an "OK" button. Returns the dialog's id. */
export function showDialog(
  title: string,
  message?: string,
  buttons: DialogButton[] = [{ text: 'OK' }],
): number {
  const dialog: Dialog = { id: ++lastId, title, message, buttons };
  useDialogs.setState(({ dialogs }) => ({ dialogs: [...dialogs, dialog] }));
  return dialog.id;
}

/** Closes a dialog, then calls `onPress` of the pressed button. */
export function answerDialog(id: number, button?: DialogButton): void {
  useDialogs.setState(({ dialogs }) => ({ dialogs: dialogs.filter((dialog) => dialog.id !== id) }));
  button?.onPress?.();
}
