import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import type { DeviceClient } from '../clients/deviceClient';
import { type Connection, ConnectionStatus, ConnectionType } from './connection';
import { useConnectionStore } from './connectionStore';

/*
 * Decides which connection may replace which. Several routes lead to a device and race, so all managers write through
 * this file:
 *
 * 1. A record is always replaced as a whole.
 * 2. What a client reports about its link (the device has answered, the link has ended) counts only while the record
 *    contains that client.
 * 3. Only another link at home may replace a live link at home. If a link has ended, any route may replace it.
 * 4. An answer from the cloud counts only for the user and the device that it was requested for. It never overrides
 *    anything newer than its request.
 * 5. A failed handshake leaves everything as it was. Until the device has proved its identity, it doesn't replace a
 *    working link.
 *
 * A logout clears the whole store and removes the devices in the same step. A device that doesn't exist is never
 * connected, so late answers can't bring anything back.
 */

const { local, cloud } = ConnectionType;
const { connected, connecting, offline, unreachable } = ConnectionStatus;
const { getConnection, setConnection, removeConnection } = useConnectionStore.getState();

/** The sequence number of the latest request or result. */
let latestSequence = 0;

/** The sequence number of the request or result that each connection record is based on. */
const sequences = new WeakMap<Connection, number>();
const sequenceOf = (record: Connection | undefined): number => (record && sequences.get(record)) ?? 0;

/** By default, the record counts as the newest. */
function withSequence(record: Connection, at = ++latestSequence): Connection {
  sequences.set(record, at);
  return record;
}

/**
 * Links at home that have ended, but are still in their device's connection record, because no other route has been
 * found yet.
 */
const ended = new WeakSet<DeviceClient>();

/** Maps a handshake's connection record to the device's previous record, which is restored if the handshake fails. */
const previousRecords = new WeakMap<Connection, Connection | undefined>();

export const isCurrentClient = (client: DeviceClient): boolean =>
  getConnection(client.device.localDeviceId)?.client === client;

/** Returns the device's link at home, or undefined if it has none or the link has ended. */
export function findLinkAtHome(localDeviceId: string): DeviceClient | undefined {
  const { type, status, client } = getConnection(localDeviceId) ?? {};
  const isLinked = type === local && status === connected;
  return isLinked && client && !ended.has(client) ? client : undefined;
}

/**
 * Marks a device as connecting, unless it is already connected. Call this when a new connection claims to come from the
 * device. If the handshake fails, call the returned function, which restores the previous state.
 */
export function beginHandshake(localDeviceId: string, ipAddress: string): () => void {
  const before = getConnection(localDeviceId);
  if (before?.status === connected && !(before.client && ended.has(before.client))) return () => {};
  const previous = before && previousRecords.has(before) ? previousRecords.get(before) : before;
  const record = withSequence(
    { localDeviceId, type: local, status: connecting, client: previous?.client, ipAddress },
    sequenceOf(previous),
  );
  previousRecords.set(record, previous);
  setConnection(record);
  return () => {
    if (getConnection(localDeviceId) !== record) return;
    const restored = previousRecords.get(record);
    if (restored) setConnection(restored);
    else removeConnection(localDeviceId);
  };
}

/** Replaces any other connection of the device. */
export function connectAtHome(client: DeviceClient, ipAddress: string): void {
  const { localDeviceId } = client.device;
  setConnection(withSequence({ localDeviceId, type: local, status: connected, client, ipAddress }));
}

/**
 * Handles the end of a link at home. `findOtherRoute` runs only once, however often the client reports the end. If no
 * other route is found, the device is marked as offline, so that the app searches for it again. Resolves to false if
 * the link was no longer in use, or its end was already known.
 */
export async function handleLinkEnd(
  client: DeviceClient,
  findOtherRoute: () => Promise<void>,
): Promise<boolean> {
  if (!isCurrentClient(client) || ended.has(client)) return false;
  ended.add(client);
  try {
    await findOtherRoute();
  } finally {
    const { localDeviceId } = client.device;
    if (isCurrentClient(client)) setConnection(withSequence({ localDeviceId, type: local, status: offline }));
  }
  return true;
}

/**
 * Marks a device as connected again after it has answered a ping. If a handshake is in progress, this takes effect only
 * if the handshake fails.
 */
export function confirmLink(client: DeviceClient): void {
  const record = getConnection(client.device.localDeviceId);
  if (record?.client !== client) return;
  const previous = previousRecords.get(record);
  const lost = previous ?? record;
  if (lost.status !== offline && lost.status !== unreachable) return;
  const confirmed = withSequence({ ...lost, status: connected });
  if (previous) previousRecords.set(record, confirmed);
  else setConnection(confirmed);
}

/** Marks a device as unreachable after the cloud has failed to reach it over this client. */
export function markUnreachable(client: DeviceClient): void {
  const { localDeviceId } = client.device;
  if (isCurrentClient(client))
    setConnection(withSequence({ localDeviceId, type: cloud, status: unreachable }));
}

/** A request to the cloud for a device's connection status. */
export interface CloudCheck {
  /** Whether the cloud's answer still counts. */
  isStillValid(): boolean;
  finish(status: Connection['status'], client?: DeviceClient): void;
}

/** Call this before requesting a device's status from the cloud. Later events then count as newer than the answer. */
export function beginCloudCheck(localDeviceId: string): CloudCheck {
  const requestedAt = ++latestSequence;
  const token = getAccountToken(getState());
  const isStillValid = () => {
    const isRelevant = getAccountToken(getState()) === token && !!getDeviceById(localDeviceId)(getState());
    const isNewest = sequenceOf(getConnection(localDeviceId)) < requestedAt;
    return isRelevant && isNewest && !findLinkAtHome(localDeviceId);
  };
  return {
    isStillValid,
    finish(status, client) {
      if (isStillValid())
        setConnection(withSequence({ localDeviceId, type: cloud, status, client }, requestedAt));
    },
  };
}
