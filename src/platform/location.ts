import type { Position } from '../../phone/calls';
import { createPermission } from './permission';
import { callPhone } from './phoneLink';

export type { Position };

const permission = createPermission('location', 'askForLocation');

/** Returns the permission to use the phone's exact position, without asking the user. */
export const getLocationPermission = permission.get;

/**
 * Asks the user for permission. After a refusal, the user is only asked again if `askAgain` is true. Set it when the
 * user has just requested something that needs the position.
 */
export const requestLocationPermission = permission.request;

/** Thrown if the phone's position is unknown. `code` is the browser's `POSITION_UNAVAILABLE`. */
export class PositionError extends Error {
  override name = 'PositionError';
  readonly code = 2;
}

export async function getPosition(): Promise<Position> {
  const position = await callPhone('position');
  if (!position) throw new PositionError('The position is not known');
  return position;
}
