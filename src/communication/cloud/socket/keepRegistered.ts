import { type CustomerId, getAccountToken, getProfile } from '#/core/account/accountSlice';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { SocketEvents } from '../../socketEvents';

export interface RegisteringChannel {
  emit(event: string, payload: unknown): unknown;
  on(event: string, handler: () => void): unknown;
  off(event: string, handler: () => void): unknown;
  connect(): unknown;
  disconnect(): unknown;
}

const customerOfNow = (): CustomerId => (getAccountToken(getState()) && getProfile(getState()).smoId) || '';

/** Has the cloud send the events of whoever is logged in. Answers how to stop that. */
export function keepRegistered(channel: RegisteringChannel): () => void {
  let customer: CustomerId = '';
  const register = () => {
    customer = customerOfNow();
    if (customer) channel.emit(SocketEvents.REGISTER, customer);
  };
  const followAccount = () => {
    if (customerOfNow() === customer) return;
    if (customer === '') return register();
    // The cloud forgets an account only with its connection; the next one registers anew.
    customer = '';
    channel.disconnect();
    channel.connect();
  };
  channel.on(SocketEvents.CONNECT, register);
  const stop = subscribeToStore(followAccount);
  followAccount();
  return () => {
    stop();
    channel.off(SocketEvents.CONNECT, register);
  };
}
