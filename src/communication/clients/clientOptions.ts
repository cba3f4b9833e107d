import type { DeviceRecord, RoutineInfo } from '#/devices/devicesSlice';
import type { TcpSocket } from '#/platform/tcp';
import type { DeviceOrders } from '../orders/DeviceOrders';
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

/** The websocket to the cloud, as far as a client needs it. */
export interface StateChannel {
  emit(event: string, payload: unknown): unknown;
}

export interface BaseClientOptions {
  device: DeviceRecord;
  wsClient: StateChannel;
  /** The creating manager learns that a link ended. A client that no record holds any more reports nothing. */
  onDisconnect(device: DeviceRecord, options: DisconnectOptions | undefined, client: DeviceClient): void;
  onRoutineListChange?(localDeviceId: string, routines: RoutineInfo[]): void;
  storeDispatcher?: ClientEventDispatcher;
  /** What the device was asked for over any of its links; a client without it knows only its own. */
  ordersOf?(localDeviceId: string): DeviceOrders;
  /** The device answered a ping; a link of its own needs no such report. */
  onConnectionStatusResponse?(client: DeviceClient, isReachable: boolean): void;
}

export interface LocalTcpClientOptions extends BaseClientOptions {
  variant: ClientVariants.LOCAL_TCP;
  /** The device's socket after the handshake. */
  nativeClient: TcpSocket;
  initialSendingIV: Uint8Array;
  initialReceivingIV: Uint8Array;
  /** What arrived right behind the handshake. */
  receivedBytes?: Uint8Array;
  /** The first message has come that only the device itself can have written. It counts once this has ended. */
  onProven?(): void | Promise<void>;
  ipAddress: string;
  fallBackApi?: CloudFallbackApi;
}

export interface LocalRestClientOptions extends BaseClientOptions {
  variant: ClientVariants.LOCAL_REST;
  nativeClient: LocalRestApi;
  /** Without an address the client sends nothing. */
  ipAddress?: string;
  fallBackApi?: CloudFallbackApi;
}

export interface CloudClientOptions extends BaseClientOptions {
  variant: ClientVariants.CLOUD;
  nativeClient: CloudDeviceApi;
}

export type ClientOptions = LocalTcpClientOptions | LocalRestClientOptions | CloudClientOptions;
