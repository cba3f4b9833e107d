import { isAction, type Middleware } from '@reduxjs/toolkit';
import { accountActions } from '../account/accountSlice';
import { debugSocket, SUBSCRIBE_EVENTS } from './debugSocket';

/** Actions that aren't sent to the debug server, because they are dispatched many times a second. */
export const hiddenActions = ['signal/audioStream'];

const secretFields = new Set(['accountToken', 'password', 'aesKey', 'accessToken']);
const MASK = '***';

const withoutSecrets = (value: unknown): unknown =>
  value === undefined
    ? undefined
    : JSON.parse(
        JSON.stringify(value, (field, inner) => (secretFields.has(field) && inner ? MASK : inner)) ?? 'null',
      );

/**
 * Sends actions to the debug server, with the state before and after each. The app doesn't use this middleware. Add it
 * to the store for debugging.
 */
export const actionMirror: Middleware = (store) => (next) => (action) => {
  const before = store.getState();
  const result = next(action);
  if (isAction(action) && !hiddenActions.includes(action.type)) {
    const payload = 'payload' in action ? action.payload : undefined;
    debugSocket.send(SUBSCRIBE_EVENTS.STORE_ACTION, {
      actionType: action.type,
      payload: accountActions.setAccountToken.match(action) ? MASK : withoutSecrets(payload),
      prev: withoutSecrets(before),
      next: withoutSecrets(store.getState()),
      ts: Date.now(),
    });
  }
  return result;
};
