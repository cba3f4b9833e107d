/**
 * The language between the page and its phone: plain types, shared by both sides.
 * Everything travels over one WebSocket, in order; bytes stay bytes.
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
  /** Speak TLS without asking who signed the certificate: devices sign their own. */
  tls?: boolean;
  /** Milliseconds until a connection attempt fails; without it the system's own limit holds. */
  timeout?: number;
}

export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: Uint8Array | string;
  /** Milliseconds for the whole exchange; 0 or absent means no limit. */
  timeout?: number;
}

export interface HttpAnswer {
  status: number;
  /** Names in lower case. */
  headers: Record<string, string>;
  body: Uint8Array;
}

export interface DownloadAnswer {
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

/** A network in the air; the level is in dBm, so the higher the stronger. */
export interface WifiNetwork {
  SSID: string;
  level: number;
}

/** A new device that calls out over Bluetooth. */
export interface BluetoothDevice {
  name: string;
  serviceUuid: string;
}

/** What the camera has read, and the kind of code, such as "qr". */
export interface ScannedCode {
  value: string;
  type: string;
}

/** Degrees; north and east are positive. */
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

/** What the page asks of the phone. Socket, server and request ids are chosen by the page. */
export interface PhoneCalls {
  tcpConnect(id: number, target: TcpTarget): Promise<SocketEnds>;
  tcpListen(id: number, port: number): Promise<Address>;
  tcpStopListening(id: number): Promise<void>;
  tcpWrite(id: number, bytes: Uint8Array): Promise<void>;
  /** Ends the socket after everything written so far has left. */
  tcpEnd(id: number): Promise<void>;
  tcpDestroy(id: number): Promise<void>;

  udpOpen(id: number, port: number): Promise<Address>;
  udpSend(id: number, bytes: Uint8Array, to: Address): Promise<void>;
  udpClose(id: number): Promise<void>;

  httpRequest(id: number, request: HttpRequest): Promise<HttpAnswer>;
  /** Saves a complete 2xx answer under `path` in the documents folder; anything else leaves the old file. */
  httpDownload(id: number, request: HttpRequest, path: string): Promise<DownloadAnswer>;
  httpCancel(id: number): Promise<void>;

  mdnsScan(type: string): Promise<void>;
  mdnsStop(type: string): Promise<void>;

  networkState(): Promise<NetworkState>;
  wifiName(): Promise<string | null>;
  /** Listens anew. */
  wifiScan(): Promise<WifiNetwork[]>;
  wifiJoin(ssid: string, password: string): Promise<void>;
  /** Sends all of the page's traffic through the present network, internet or not, until it is released. */
  wifiBind(isBound: boolean): Promise<void>;

  /** Forgets what the last scan found, and the proof. */
  bluetoothPrepare(): Promise<void>;
  bluetoothScan(prefix: string): Promise<BluetoothDevice[]>;
  bluetoothConnect(serviceUuid: string): Promise<void>;
  bluetoothSetProof(proof: string): Promise<void>;
  bluetoothProof(): Promise<string>;
  bluetoothSend(endpoint: string, text: string): Promise<string>;
  /** As the device lists them: `ssid` and `rssi`, the higher the stronger. */
  bluetoothNetworks(): Promise<unknown>;
  bluetoothProvision(ssid: string, password: string): Promise<void>;
  bluetoothDisconnect(): Promise<void>;

  lookUpHost(name: string): Promise<string | null>;
  /** Where the phone is, or null when it cannot tell. Whether the user allows the question is up to the page. */
  position(): Promise<Position | null>;
  /** Round trip in milliseconds, or null when nothing answers in time. */
  ping(host: string, timeout: number): Promise<number | null>;

  /** Stored texts travel as their UTF-8 bytes: some are megabytes, written while the user drags a slider. */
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

  /** Serves the documents folder on the phone's own address to whoever adds "?token=" and the token. */
  fileServerStart(port: number, token: string): Promise<Address>;
  fileServerStop(): Promise<void>;

  facts(): Promise<PhoneFacts>;
  /** The code before the camera, which is taken away then. */
  cameraRead(): Promise<ScannedCode | null>;
  /** Whether another app is on the phone, by the name of its package. */
  isInstalled(packageName: string): Promise<boolean>;
}

/** What the phone tells the page by itself. */
export interface PhoneEvents {
  /** A device connected to one of the page's servers; the phone names accepted sockets with negative ids. */
  tcpAccepted(serverId: number, socketId: number, ends: SocketEnds): void;
  /** Completes once the page has taken the bytes. */
  tcpData(id: number, bytes: Uint8Array): void | Promise<void>;
  /** The last word about a socket; `error` says why when it did not end in peace. */
  tcpClosed(id: number, error: string | null): void;
  /** Completes once the page has taken the datagram. */
  udpMessage(id: number, bytes: Uint8Array, from: Address): void | Promise<void>;
  udpClosed(id: number, error: string | null): void;
  downloadProgress(id: number, received: number, total: number | null): void;
  mdnsFound(type: string, service: MdnsService): void;
  networkChanged(state: NetworkState): void;
  /** How a device that was handed its Wi-Fi over Bluetooth gets on (src/platform/provisioning.ts). */
  provisioning(status: number): void;
  /** There is a code before the camera. */
  codeShown(): void;
  /** A link from outside leads to this place in the app, such as "/link/alexa?code=1". */
  linkCame(place: string): void;
  /** Another page holds this phone now; nothing more will come. */
  takenOver(): void;
  /** The phone holds other data than when the page had it: what the page knows must not get into them. */
  outdated(): void;
}
