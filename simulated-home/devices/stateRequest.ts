import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { Behaviour } from './behaviour.ts';

/** Fields of a message that say how it is meant and are no part of the state. */
const ENVELOPE = new Set(['type', 'action', 'ts', 'transitionTime']);

/** What a "request" message wants: to know the state, or to change it. */
export type StateRequest =
  { action: 'get' } | { action: 'set' | 'reset'; change: DeviceState } | { error: string };

export function readStateRequest(
  message: Record<string, unknown>,
  { needsAction, writes, reset }: Behaviour,
): StateRequest {
  const wishes = Object.entries(message).filter(([key]) => !ENVELOPE.has(key));
  const action = message.action ?? (needsAction ? undefined : wishes.length > 0 ? 'set' : 'get');
  if (action === 'get') return { action };
  if (action === 'reset' && reset) {
    return { action, change: Object.assign({}, ...wishes.map(([key]) => reset(key))) };
  }
  if (action !== 'set') return { error: 'Unknown action' };
  const change = Object.fromEntries(wishes.filter(([key]) => Object.hasOwn(writes, key)));
  const wrong = Object.keys(change).find((key) => !writes[key]!(change[key]));
  return wrong ? { error: `Invalid value for ${wrong}` } : { action, change };
}
