import type { Position } from '../../phone/calls';
import { createPermission } from './permission';
import { callPhone } from './phoneLink';

export type { Position };

const permission = createPermission('location', 'askForLocation');

/** Whether the app may know the phone's exact position, without asking the user for it. */
export const getLocationPermission = permission.get;

/** Asks the user. Who has refused is asked again only with `isWanted`, when the user has just called for it. */
export const requestLocationPermission = permission.request;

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
