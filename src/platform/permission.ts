import { getPreferredLocales } from './device';
import { showDialog } from './dialogs';
import { defaultTexts } from './phoneLook';
import { openStorage } from './storage';

const permissions = openStorage('permissions');

/** Something that the app may use only once the user has allowed it. */
export interface Permission {
  /** What the user has said, without asking. */
  get(): Promise<PermissionState>;
  request(isWanted?: boolean): Promise<PermissionState>;
}

export function createPermission(key: string, question: 'askForLocation' | 'askForCamera'): Permission {
  let asking: Promise<PermissionState> | undefined;

  async function get(): Promise<PermissionState> {
    const answer = await permissions.getItem(key);
    return answer === 'granted' || answer === 'denied' ? answer : 'prompt';
  }

  async function ask(isWanted: boolean): Promise<PermissionState> {
    const known = await get();
    if (known === 'granted' || (known === 'denied' && !isWanted)) return known;
    const { [question]: title, allow, refuse } = defaultTexts(getPreferredLocales()[0]);
    const answer = await new Promise<PermissionState>((resolve) => {
      // Neither button cancels: a stray tap beside the question would answer it for ever.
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
    request(isWanted = false) {
      asking ??= ask(isWanted).finally(() => {
        asking = undefined;
      });
      return asking;
    },
  };
}
