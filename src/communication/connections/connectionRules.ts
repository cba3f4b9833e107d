import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import type { DeviceClient } from '../clients/deviceClient';
import { type Connection, ConnectionStatus, ConnectionType } from './connection';
import { useConnectionStore } from './connectionStore';

/*
 * Who may replace whose connection. Several routes lead to a device and race, so all managers write
 * through this file:
 *
 * 1. A record is replaced whole.
 * 2. What a client reports of its link (it answered, it ended) counts only while the record holds
 *    that client.
 * 3. A live link at home gives way to nothing but another link at home. Once its own client has
 *    reported the end, any route may take its place.
 * 4. An answer of the cloud counts only for the user and the device it was asked for, and not
 *    against anything that was heard, or asked for, after the question.
 * 5. A handshake that comes to nothing leaves everything as it was before. Until the device has
 *    proved who it is, it takes no working link's place.
 *
 * Who leaves an account empties the whole store, and takes the devices away in the same breath:
 * a device that is not there is never connected.
 */

const { local, cloud } = ConnectionType;
const { connected, connecting, offline, unreachable } = ConnectionStatus;
const { getConnection, setConnection, removeConnection } = useConnectionStore.getState();

/** Counts what is asked and heard, so that its order is known. */
let moment = 0;

/** The moment that each record speaks of. */
const moments = new WeakMap<Connection, number>();
const momentOf = (record: Connection | undefined): number => (record && moments.get(record)) ?? 0;

/** Makes a record speak of `at`, or of now. */
function dated(record: Connection, at = ++moment): Connection {
  moments.set(record, at);
  return record;
}

/** Links at home that have ended while no other route is found yet: their records still name them. */
const ended = new WeakSet<DeviceClient>();

/** What the record of each handshake took the place of. */
const formers = new WeakMap<Connection, Connection | undefined>();

/** Whether the device is still reached over this client. */
export const holds = (client: DeviceClient): boolean =>
  getConnection(client.device.localDeviceId)?.client === client;

/** The device's live link at home, if it has one. */
export function findLinkAtHome(localDeviceId: string): DeviceClient | undefined {
  const { type, status, client } = getConnection(localDeviceId) ?? {};
  const isLinked = type === local && status === connected;
  return isLinked && client && !ended.has(client) ? client : undefined;
}

/**
 * Somebody has named a device: it shows as connecting, unless it is reached in some other way. Answers
 * how to take the handshake back.
 */
export function beginHandshake(localDeviceId: string, ipAddress: string): () => void {
  const before = getConnection(localDeviceId);
  if (before?.status === connected && !(before.client && ended.has(before.client))) return () => {};
  const former = before && formers.has(before) ? formers.get(before) : before;
  const record = dated(
    { localDeviceId, type: local, status: connecting, client: former?.client, ipAddress },
    momentOf(former),
  );
  formers.set(record, former);
  setConnection(record);
  return () => {
    if (getConnection(localDeviceId) !== record) return;
    const restored = formers.get(record);
    if (restored) setConnection(restored);
    else removeConnection(localDeviceId);
  };
}

/** A device can be reached at home: over the newest link from now on. */
export function connectAtHome(client: DeviceClient, ipAddress: string): void {
  const { localDeviceId } = client.device;
  setConnection(dated({ localDeviceId, type: local, status: connected, client, ipAddress }));
}

/**
 * A link at home has ended. `findOtherRoute` runs once, however often the client reports it, and what
 * it does not replace is offline afterwards, so that the device is looked for again. Answers
 * whether the report counted.
 */
export async function endAtHome(client: DeviceClient, findOtherRoute: () => Promise<void>): Promise<boolean> {
  if (!holds(client) || ended.has(client)) return false;
  ended.add(client);
  try {
    await findOtherRoute();
  } finally {
    const { localDeviceId } = client.device;
    if (holds(client)) setConnection(dated({ localDeviceId, type: local, status: offline }));
  }
  return true;
}

/** A device has answered its client. A handshake that runs meanwhile goes on. */
export function confirmLink(client: DeviceClient): void {
  const record = getConnection(client.device.localDeviceId);
  if (record?.client !== client) return;
  const former = formers.get(record);
  const lost = former ?? record;
  if (lost.status !== offline && lost.status !== unreachable) return;
  const confirmed = dated({ ...lost, status: connected });
  if (former) formers.set(record, confirmed);
  else setConnection(confirmed);
}

/** The cloud could not reach the device over this client any more. */
export function loseCloudLink(client: DeviceClient): void {
  const { localDeviceId } = client.device;
  if (holds(client)) setConnection(dated({ localDeviceId, type: cloud, status: unreachable }));
}

/** A question to the cloud whether it reaches a device. */
export interface CloudQuestion {
  /** Whether an answer would still count. */
  isOpen(): boolean;
  answer(status: Connection['status'], client?: DeviceClient): void;
}

/** Call it before the cloud is asked: what happens from then on is newer than the answer. */
export function askCloudAbout(localDeviceId: string): CloudQuestion {
  const askedAt = ++moment;
  const token = getAccountToken(getState());
  const isOpen = () => {
    const isAsked = getAccountToken(getState()) === token && !!getDeviceById(localDeviceId)(getState());
    const isNewest = momentOf(getConnection(localDeviceId)) < askedAt;
    return isAsked && isNewest && !findLinkAtHome(localDeviceId);
  };
  return {
    isOpen,
    answer(status, client) {
      if (isOpen()) setConnection(dated({ localDeviceId, type: cloud, status, client }, askedAt));
    },
  };
}
