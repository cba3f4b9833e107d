import { type CustomerId, getAccountToken, getProfile } from '#/core/account/accountSlice';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { SocketEvents } from '../../socketEvents';

export interface RegisteringChannel {
  emit(event: string, payload: unknown): unknown;
  on(event: string, handler: () => void): unknown;
  off(event: string, handler: () => void): unknown;
  connect(): unknown;
  disconnect(): unknown;
}

/** The cloud does not confirm a registration; this long after the channel has opened it has one. */
export const REGISTRATION_MS = 1_000;
const MARGIN_MS = 100;
let registeredAt: number | undefined;

/** Whether the cloud must have heard of the account that is logged in. */
export const isSurelyRegistered = (): boolean =>
  registeredAt !== undefined && ageOf(registeredAt) >= REGISTRATION_MS - MARGIN_MS;

const customerOfNow = (): CustomerId => (getAccountToken(getState()) && getProfile(getState()).smoId) || '';

/** Has the cloud send the events of whoever is logged in. Answers how to stop that. */
export function keepRegistered(channel: RegisteringChannel): () => void {
  let customer: CustomerId = '';
  const register = () => {
    customer = customerOfNow();
    registeredAt = customer ? Date.now() : undefined;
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
  const forget = () => {
    registeredAt = undefined;
  };
  channel.on(SocketEvents.CONNECT, register);
  channel.on('disconnect', forget);
  const stop = subscribeToStore(followAccount);
  followAccount();
  return () => {
    stop();
    channel.off(SocketEvents.CONNECT, register);
    channel.off('disconnect', forget);
  };
}
