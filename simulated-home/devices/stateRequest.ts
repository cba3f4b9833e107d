import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { Behaviour } from './behaviour.ts';

/** Fields of a message that aren't part of the state. */
const ENVELOPE = new Set(['type', 'action', 'ts', 'transitionTime']);

/** A parsed "request" message. */
export type StateRequest =
  { action: 'get' } | { action: 'set' | 'reset'; change: DeviceState } | { error: string };

export function readStateRequest(
  message: Record<string, unknown>,
  { needsAction, writableFields, reset }: Behaviour,
): StateRequest {
  const fields = Object.entries(message).filter(([key]) => !ENVELOPE.has(key));
  const action = message.action ?? (needsAction ? undefined : fields.length > 0 ? 'set' : 'get');
  if (action === 'get') return { action };
  if (action === 'reset' && reset) {
    return { action, change: Object.assign({}, ...fields.map(([key]) => reset(key))) };
  }
  if (action !== 'set') return { error: 'Unknown action' };
  const change = Object.fromEntries(fields.filter(([key]) => Object.hasOwn(writableFields, key)));
  const invalidKey = Object.keys(change).find((key) => !writableFields[key]!(change[key]));
  return invalidKey ? { error: `Invalid value for ${invalidKey}` } : { action, change };
}
