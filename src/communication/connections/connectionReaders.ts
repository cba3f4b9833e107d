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

/** Reads connections at the moment of the call; the component is not drawn again when one changes. */
export const useConnections = () => connections;

/** The device's live state, or one value of it. */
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

/** How the device was connected when it was first drawn. `useDeviceConnectionStatus` follows changes. */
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

/** How the group is connected. */
export const useGroupConnection = (localDeviceIds: readonly string[]): GroupConnection =>
  useConnectionStore(useShallow(() => summariseGroup(localDeviceIds.map(getConnection))));

/** The live states of those members that have one. */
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

/** The air quality that the purifiers measure on average, 0 while none says anything. */
export const useAirPuvraGroupAirQualityAverage = (localDeviceIds: readonly string[]): number =>
  useDeviceStateStore((store) => {
    const values = localDeviceIds
      .map((id) => getDeviceStateByMessageKey(id, 'aqi_num')(store))
      .filter((value) => typeof value === 'number');
    if (values.length === 0) return 0;
    return Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
  });
