import type { Position } from '../../phone/calls';
import { getPreferredLocales } from './device';
import { showDialog } from './dialogs';
import { callPhone } from './phoneLink';
import { defaultTexts } from './phoneLook';
import { openStorage } from './storage';

export type { Position };

const permissions = openStorage('permissions');
const KEY = 'location';

/** Whether the app may know the phone's exact position, without asking the user for it. */
export async function getLocationPermission(): Promise<PermissionState> {
  const answer = await permissions.getItem(KEY);
  return answer === 'granted' || answer === 'denied' ? answer : 'prompt';
}

let asking: Promise<PermissionState> | undefined;

/** Asks the user, who is never asked again after an answer. */
export function requestLocationPermission(): Promise<PermissionState> {
  asking ??= ask().finally(() => {
    asking = undefined;
  });
  return asking;
}

async function ask(): Promise<PermissionState> {
  const known = await getLocationPermission();
  if (known !== 'prompt') return known;
  const { askForLocation, allow, refuse } = defaultTexts(getPreferredLocales()[0]);
  const answer = await new Promise<PermissionState>((resolve) => {
    // Neither button cancels: a stray tap beside the question would answer it for ever.
    showDialog(askForLocation, undefined, [
      { text: refuse, onPress: () => resolve('denied') },
      { text: allow, onPress: () => resolve('granted') },
    ]);
  });
  await permissions.setItem(KEY, answer);
  return answer;
}

/** The phone could not tell where it is. The code is that of the browser's own error. */
export class PositionError extends Error {
  override name = 'PositionError';
  readonly code = 2;
}

export async function getPosition(): Promise<Position> {
  const position = await callPhone('position');
  if (!position) throw new PositionError('The position is not known');
  return position;
}
