/*
 * Asks the user for a permission in a dialog of the app and remembers the answer under a key in
 * the storage. A request returns a stored answer if that suffices; otherwise it shows the dialog
 * and stores the choice before it resolves.
 */
import { getPreferredLocales } from './device';
import { showDialog } from './dialogs';
import { defaultTexts } from './phoneLook';
import { openStorage } from './storage';

const permissions = openStorage('permissions');

export interface Permission {
  /** Returns the user's last answer, without asking. */
  get(): Promise<PermissionState>;
  request(askAgain?: boolean): Promise<PermissionState>;
}

export function createPermission(key: string, question: 'askForLocation' | 'askForCamera'): Permission {
  let asking: Promise<PermissionState> | undefined;

  async function get(): Promise<PermissionState> {
    const answer = await permissions.getItem(key);
    // A missing or unknown value counts as not asked yet.
    return answer === 'granted' || answer === 'denied' ? answer : 'prompt';
  }

  async function ask(askAgain: boolean): Promise<PermissionState> {
    const known = await get();
    if (known === 'granted' || (known === 'denied' && !askAgain)) return known;
    const { [question]: title, allow, refuse } = defaultTexts(getPreferredLocales()[0]);
    const answer = await new Promise<PermissionState>((resolve) => {
      // No button has the style "cancel": an accidental tap outside the dialog would press it and store the answer.
      showDialog(title, undefined, [
        { text: refuse, onPress: () => resolve('denied') },
        { text: allow, onPress: () => resolve('granted') },
      ]);
    });
    await permissions.setItem(key, answer);
    return answer;
  }

  return {
    get,
    request(askAgain = false) {
      // Requests made while a dialog is open share its answer, and their own `askAgain` is
      // ignored. The promise is cleared after a failure too, so a later request can ask again.
      asking ??= ask(askAgain).finally(() => {
        asking = undefined;
      });
      return asking;
    },
  };
}
