import type { DeviceRecord, RoutineInfo } from '#/devices/devicesSlice';
import type { TcpSocket } from '#/platform/tcp';
import type { PendingCommands } from '../pendingCommands/PendingCommands';
import type { ClientEventDispatcher } from './clientEvents';
import type { CloudDeviceApi, CloudFallbackApi } from './cloudDeviceApi';
import type { DeviceClient } from './deviceClient';
import type { DisconnectOptions } from './disconnectReason';
import type { LocalRestApi } from './localRestApi';

export enum ClientVariants {
  LOCAL_TCP,
  LOCAL_REST,
  CLOUD,
}

/** The part of the websocket to the cloud that a client needs. */
export interface StateChannel {
  emit(event: string, payload: unknown): unknown;
}

export interface BaseClientOptions {
  device: DeviceRecord;
  wsClient: StateChannel;
  /** Called when the link has ended, unless the client was released before. */
  onDisconnect(device: DeviceRecord, options: DisconnectOptions | undefined, client: DeviceClient): void;
  onRoutineListChange?(localDeviceId: string, routines: RoutineInfo[]): void;
  storeDispatcher?: ClientEventDispatcher;
  /** Returns the device's pending commands, which all its links share. If missing, the client creates its own. */
  pendingCommandsOf?(localDeviceId: string): PendingCommands;
  /** Called when the device has answered a ping, so `isReachable` is always true. Not called by the encrypted link. */
  onConnectionStatusResponse?(client: DeviceClient, isReachable: boolean): void;
}

export interface LocalTcpClientOptions extends BaseClientOptions {
  variant: ClientVariants.LOCAL_TCP;
  /** The device's socket after the handshake. */
  nativeClient: TcpSocket;
  initialSendingIV: Uint8Array;
  initialReceivingIV: Uint8Array;
  /** Data that arrived in the same chunk as the end of the handshake. */
  receivedBytes?: Uint8Array;
  /**
   * Called when the first message has arrived that only the real device can have sent. The message is processed after
   * the returned promise has resolved.
   */
  onAuthenticated?(): void | Promise<void>;
  ipAddress: string;
  fallBackApi?: CloudFallbackApi;
}

export interface LocalRestClientOptions extends BaseClientOptions {
  variant: ClientVariants.LOCAL_REST;
  nativeClient: LocalRestApi;
  /** Without an address, the client sends nothing. */
  ipAddress?: string;
  fallBackApi?: CloudFallbackApi;
}

export interface CloudClientOptions extends BaseClientOptions {
  variant: ClientVariants.CLOUD;
  nativeClient: CloudDeviceApi;
}

export type ClientOptions = LocalTcpClientOptions | LocalRestClientOptions | CloudClientOptions;
