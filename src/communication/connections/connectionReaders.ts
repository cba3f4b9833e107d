import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { nonNullable } from '#/core/lists';
import type { DeviceState } from '../messages/deviceState';
import { type ConnectionStatus, ConnectionType, ConnectionStatus as Status } from './connection';
import { useConnectionStore } from './connectionStore';
import { getDeviceStateById, getDeviceStateByMessageKey, useDeviceStateStore } from './deviceStateStore';
import { type GroupConnection, summariseGroup } from './groupConnection';

const { getConnection, removeConnection } = useConnectionStore.getState();
const connections = { getConnection, removeConnection };

/** Returns functions that read and remove connections. The component isn't rendered again when a connection changes. */
export const useConnections = () => connections;

/** Returns the device's live state, or one value of it. */
export function useConnectionState(localDeviceId: string): DeviceState | undefined;
export function useConnectionState(localDeviceId: string, messageKey: string): unknown;
export function useConnectionState(localDeviceId: string, messageKey?: string): unknown {
  return useDeviceStateStore(
    useShallow(
      messageKey === undefined
        ? getDeviceStateById(localDeviceId)
        : getDeviceStateByMessageKey(localDeviceId, messageKey),
    ),
  );
}

export interface DeviceConnection {
  connectionStatus: ConnectionStatus | undefined;
  connectionType: ConnectionType | undefined;
  ipAddress: string;
}

function readDeviceConnection(localDeviceId: string): DeviceConnection {
  const { status, type, ipAddress = '' } = getConnection(localDeviceId) ?? {};
  return { connectionStatus: status, connectionType: type, ipAddress };
}

/** Returns the connection that the device had at the first render. `useDeviceConnectionStatus` follows changes. */
export function useDeviceConnection(localDeviceId: string): DeviceConnection {
  const [read, setRead] = useState(() => ({
    localDeviceId,
    connection: readDeviceConnection(localDeviceId),
  }));
  if (read.localDeviceId === localDeviceId) return read.connection;
  const connection = readDeviceConnection(localDeviceId);
  setRead({ localDeviceId, connection });
  return connection;
}

export const useDeviceConnectionStatus = (localDeviceId: string): ConnectionStatus =>
  useConnectionStore(() => getConnection(localDeviceId)?.status ?? Status.offline);

export const useDeviceConnectionType = (localDeviceId: string): ConnectionType =>
  useConnectionStore(() => getConnection(localDeviceId)?.type ?? ConnectionType.local);

export const useGroupConnection = (localDeviceIds: readonly string[]): GroupConnection =>
  useConnectionStore(useShallow(() => summariseGroup(localDeviceIds.map(getConnection))));

/** Members without a live state are left out. */
export const useGroupConnectionState = (
  members: readonly { localDeviceId: string }[] | undefined,
): DeviceState[] =>
  useDeviceStateStore(
    useShallow((store) =>
      (members ?? [])
        .map(({ localDeviceId }) => getDeviceStateById(localDeviceId)(store))
        .filter(nonNullable),
    ),
  );

/** Returns 0 if no purifier has reported its air quality. */
export const useAirPuvraGroupAirQualityAverage = (localDeviceIds: readonly string[]): number =>
  useDeviceStateStore((store) => {
    const values = localDeviceIds
      .map((id) => getDeviceStateByMessageKey(id, 'aqi_num')(store))
      .filter((value) => typeof value === 'number');
    if (values.length === 0) return 0;
    return Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
  });
