/*
 * The protocol between the page and its phone, as types that both sides share. All messages go over one WebSocket, in
 * order. Binary data is sent as it is.
 */

export interface Address {
  address: string;
  port: number;
}

export interface SocketEnds {
  local: Address;
  remote: Address;
}

export interface TcpTarget {
  host: string;
  port: number;
  /** Whether to use TLS. Certificates are not verified, since devices sign them themselves. */
  tls?: boolean;
  /** Milliseconds until a connection attempt fails. The default is the system's own timeout. */
  timeout?: number;
}

export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: Uint8Array | string;
  /** How long the whole request may take, in milliseconds. Missing or 0 means no limit. */
  timeout?: number;
}

export interface HttpAnswer {
  status: number;
  /** Header names are in lower case. */
  headers: Record<string, string>;
  body: Uint8Array;
}

export interface DownloadResult {
  status: number;
  bytes: number;
}

export interface NetworkState {
  type: 'wifi' | 'cellular' | 'ethernet' | 'none' | 'unknown';
  isConnected: boolean;
  isInternetReachable: boolean;
  ipAddress: string | null;
  subnet: string | null;
}

export interface MdnsService {
  name: string;
  host: string;
  port: number;
  addresses: string[];
  txt: Record<string, string>;
}

/** A Wi-Fi network in range. The level is in dBm: higher is stronger. */
export interface WifiNetwork {
  SSID: string;
  level: number;
}

/** A new device that advertises itself over Bluetooth. */
export interface BluetoothDevice {
  name: string;
  serviceUuid: string;
}

/** The content of a code that the camera has read, and its type, such as "qr". */
export interface ScannedCode {
  value: string;
  type: string;
}

/** A position in degrees. North and east are positive. */
export interface Position {
  latitude: number;
  longitude: number;
}

export interface PhoneFacts {
  appVersion: string;
  buildNumber: string;
  bundleId: string;
  isEmulator: boolean;
  /** Whether there is a camera at the back. */
  hasCamera: boolean;
}

/** Calls from the page to the phone. The page chooses the ids of sockets, servers and requests. */
export interface PhoneCalls {
  tcpConnect(id: number, target: TcpTarget): Promise<SocketEnds>;
  tcpListen(id: number, port: number): Promise<Address>;
  tcpStopListening(id: number): Promise<void>;
  tcpWrite(id: number, bytes: Uint8Array): Promise<void>;
  /** Closes the socket once everything written so far has been sent. */
  tcpEnd(id: number): Promise<void>;
  tcpDestroy(id: number): Promise<void>;

  udpOpen(id: number, port: number): Promise<Address>;
  udpSend(id: number, bytes: Uint8Array, to: Address): Promise<void>;
  udpClose(id: number): Promise<void>;

  httpRequest(id: number, request: HttpRequest): Promise<HttpAnswer>;
  /** Saves a 2xx response at `path` in the documents folder. If the download fails, an old file there is kept. */
  httpDownload(id: number, request: HttpRequest, path: string): Promise<DownloadResult>;
  httpCancel(id: number): Promise<void>;

  mdnsScan(type: string): Promise<void>;
  mdnsStop(type: string): Promise<void>;

  networkState(): Promise<NetworkState>;
  wifiName(): Promise<string | null>;
  /** Runs a new scan instead of returning earlier results. */
  wifiScan(): Promise<WifiNetwork[]>;
  wifiJoin(ssid: string, password: string): Promise<void>;
  /** Binds all of the page's traffic to the current Wi-Fi, even without internet access, or releases it again. */
  wifiBind(isBound: boolean): Promise<void>;

  /** Forgets the results of the last scan. */
  bluetoothPrepare(): Promise<void>;
  bluetoothScan(prefix: string): Promise<BluetoothDevice[]>;
  bluetoothConnect(serviceUuid: string): Promise<void>;
  bluetoothSetProof(proof: string): Promise<void>;
  bluetoothProof(): Promise<string>;
  bluetoothSend(endpoint: string, text: string): Promise<string>;
  /** Returns the networks as the device lists them, with `ssid` and `rssi`. A higher `rssi` is a stronger signal. */
  bluetoothNetworks(): Promise<unknown>;
  bluetoothProvision(ssid: string, password: string): Promise<void>;
  bluetoothDisconnect(): Promise<void>;

  lookUpHost(name: string): Promise<string | null>;
  /** Returns the phone's position, or null if it is unknown. The page has to ask the user for permission first. */
  position(): Promise<Position | null>;
  /** Returns the round-trip time in milliseconds, or null if there is no answer in time. */
  ping(host: string, timeout: number): Promise<number | null>;

  /**
   * Stored values are texts. They are sent as UTF-8 bytes, which is faster, because some are megabytes long and are
   * written while the user drags a slider.
   */
  storageGet(instance: string, key: string): Promise<Uint8Array | null>;
  storageSet(instance: string, key: string, value: Uint8Array): Promise<void>;
  storageRemove(instance: string, key: string): Promise<void>;
  secretGet(key: string): Promise<Uint8Array | null>;
  secretSet(key: string, value: Uint8Array): Promise<void>;
  secretRemove(key: string): Promise<void>;

  fileExists(path: string): Promise<boolean>;
  fileRead(path: string): Promise<Uint8Array>;
  fileWrite(path: string, content: Uint8Array): Promise<void>;
  fileAppend(path: string, content: Uint8Array): Promise<void>;
  fileRename(from: string, to: string): Promise<void>;
  fileDelete(path: string): Promise<void>;

  /** Serves the documents folder at the phone's address. Requests must have the token in their query (`?token=…`). */
  fileServerStart(port: number, token: string): Promise<Address>;
  fileServerStop(): Promise<void>;

  facts(): Promise<PhoneFacts>;
  /** Returns the code in front of the camera, or null if there is none. Each code is returned only once. */
  cameraRead(): Promise<ScannedCode | null>;
  isInstalled(packageName: string): Promise<boolean>;
}

/** Events that the phone sends to the page. */
export interface PhoneEvents {
  /** A device has connected to one of the page's servers. The phone chooses a negative id for the socket. */
  tcpAccepted(serverId: number, socketId: number, ends: SocketEnds): void;
  /** Resolves once the page has handled the bytes. */
  tcpData(id: number, bytes: Uint8Array): void | Promise<void>;
  /** The last event of a socket. `error` is the reason, or null if it was closed normally. */
  tcpClosed(id: number, error: string | null): void;
  /** Resolves once the page has handled the datagram. */
  udpMessage(id: number, bytes: Uint8Array, from: Address): void | Promise<void>;
  udpClosed(id: number, error: string | null): void;
  downloadProgress(id: number, received: number, total: number | null): void;
  mdnsFound(type: string, service: MdnsService): void;
  networkChanged(state: NetworkState): void;
  /**
   * Reports the progress of a device's Wi-Fi setup over Bluetooth. The status numbers are listed in
   * onboardingProvisioner.ts.
   */
  provisioning(status: number): void;
  /** The user holds a code in front of the camera. */
  codeShown(): void;
  /** The user has followed a link to the app. `place` is the path that it leads to, such as "/link/alexa?code=1". */
  linkCame(place: string): void;
  /** Another page has taken over this phone. No more events follow. */
  takenOver(): void;
  /**
   * The phone's data has changed since this page was last connected. The page has to restart, or its old state would
   * overwrite the new data.
   */
  outdated(): void;
}
