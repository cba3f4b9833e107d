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

/** Keeps the channel registered for the events of the user who is logged in. Returns a function that stops this. */
export function keepRegistered(channel: RegisteringChannel): () => void {
  let customer: CustomerId = '';
  const register = () => {
    customer = customerOfNow();
    if (customer) channel.emit(SocketEvents.REGISTER, customer);
  };
  const followAccount = () => {
    if (customerOfNow() === customer) return;
    if (customer === '') return register();
    // The cloud ends a registration only when the connection closes. The next connection registers again.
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
