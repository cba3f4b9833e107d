import { sleep } from '#/core/time';
import type { HttpAnswer, HttpRequest, NetworkState, PhoneFacts } from '../../../../phone/calls';
import { PretendCloud } from './PretendCloud';
import type { PretendDevice, PretendSocket } from './PretendDevice';
import { attachPretendPhone } from './pretendPhone';

const WIFI: NetworkState = {
  type: 'wifi',
  isConnected: true,
  isInternetReachable: true,
  ipAddress: '127.0.10.2',
  subnet: '255.0.0.0',
};
const SERVICE = '_pmrrest._tcp';

const bytesOf = (text: string) => new TextEncoder().encode(text);
const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

async function giveUpAfter(timeout = 0): Promise<never> {
  await sleep(timeout);
  throw new Error(`timeout of ${timeout} ms exceeded`);
}

/**
 * Simulates the network of `PretendHome`. It delivers what the app, the devices and the cloud send each other. Tests can
 * let the phone join and leave the Wi-Fi, and devices connect, hang up and announce themselves.
 */
export class PretendNetwork {
  readonly devices = new Map<string, PretendDevice>();
  readonly cloud = new PretendCloud();
  /** The phone's open sockets. */
  readonly sockets = new Map<number, PretendSocket>();
  isScanning = false;
  /** Returns the delay of the next answer, in milliseconds. */
  delay = () => 0;
  /** Whether the phone has lost the Wi-Fi without noticing. Nothing answers, and links break when they are used. */
  isNetworkDead = false;

  readonly #requestedUrls: string[] = [];
  #network = WIFI;
  #wifiName: string | null = 'Home';
  #server: number | null = null;
  #udp: number | null = null;
  #lastSocket = 0;

  readonly phone = attachPretendPhone({
    facts: async () => ({ isEmulator: false }) as PhoneFacts,
    storageGet: async () => null,
    networkState: async () => this.#network,
    wifiName: async () => this.#wifiName,
    tcpListen: async (id, port) => {
      this.#server = id;
      return { address: '', port };
    },
    tcpStopListening: async () => {
      this.#server = null;
    },
    tcpWrite: async (id, bytes) => {
      const socket = this.sockets.get(id);
      if (!socket) throw new Error('Socket is closed');
      if (this.isNetworkDead) socket.device.sockets.delete(socket);
      if (this.#isAtHome) socket.device.receive(socket, bytes);
    },
    tcpEnd: async (id) => this.#close(id),
    tcpDestroy: async (id) => this.#close(id),
    udpOpen: async (id, port) => {
      this.#udp = id;
      return { address: '', port };
    },
    udpClose: async () => {
      this.#udp = null;
    },
    udpSend: async (_id, bytes, to) => {
      const [word, ids = ''] = textOf(bytes).split(';');
      for (const device of this.devices.values()) {
        const isCalled =
          word === 'PMR-ACK' ? device.address === to.address : ids.split(',').includes(device.id);
        if (isCalled) this.connect(device);
      }
    },
    mdnsScan: async () => {
      this.isScanning = true;
      for (const device of this.devices.values()) this.announce(device);
    },
    mdnsStop: async () => {
      this.isScanning = false;
    },
    lookUpHost: async (name) => this.#find(({ hostName }) => name === `${hostName}.local`)?.address ?? null,
    ping: async (address) => (this.#find((device) => device.address === address) ? 1 : null),
    httpRequest: async (_id, request) => {
      this.#requestedUrls.push(request.url);
      await this.#travel(request.timeout);
      if (this.isNetworkDead) return giveUpAfter(request.timeout);
      const device = this.#find(({ address }) => address === new URL(request.url).hostname);
      return device ? this.#sendToDevice(device, request) : this.#sendToCloud(request);
    },
  });

  /** Returns the addresses of the app's new requests, even of those that were lost. */
  takeRequestedUrls(): string[] {
    return this.#requestedUrls.splice(0);
  }

  get #isAtHome(): boolean {
    return this.#network.type === 'wifi' && this.#wifiName === 'Home';
  }

  /** Joins a Wi-Fi. Its name is null if the app may not read it. */
  joinWifi(name: string | null): void {
    this.#changeNetwork(WIFI, name);
  }

  /** Leaves the Wi-Fi. The phone still has mobile data. */
  leaveWifi(): void {
    this.#changeNetwork({ ...WIFI, type: 'cellular' }, null);
  }

  /** Cuts the home's Wi-Fi off the internet. The phone still reaches its devices there. */
  loseInternet(): void {
    this.#changeNetwork({ ...WIFI, isInternetReachable: false }, 'Home');
  }

  /** Makes a device broadcast that it needs a phone, if it isn't connected to one. */
  callPhones(device: PretendDevice): void {
    if (!device.isLookingForPhone || !this.#needsPhone(device)) return;
    if (this.#udp !== null && this.#isAtHome)
      this.phone.udpMessage(this.#udp, bytesOf('PMR-SYN'), { address: device.address, port: 2222 });
  }

  /** Opens a socket from a first-generation device to the phone, unless the device already has one. */
  connect(device: PretendDevice): void {
    if (this.#server === null || !this.#isAtHome || !this.#needsPhone(device)) return;
    const socket: PretendSocket = { id: --this.#lastSocket, device, unread: [] };
    this.sockets.set(socket.id, socket);
    const remote = { address: device.address, port: 50_000 };
    this.phone.tcpAccepted(this.#server, socket.id, { local: remote, remote });
    device.shakeHands(socket, (bytes) => {
      if (this.#isAtHome) this.phone.tcpData(socket.id, bytes);
    });
  }

  /** Closes a device's connections from its side. The error is null for a normal end. */
  hangUp(device: PretendDevice, error: string | null = null): void {
    for (const { id } of device.sockets) {
      this.sockets.delete(id);
      this.phone.tcpClosed(id, error);
    }
    device.sockets.clear();
  }

  /** Lets a newer device announce its address, as it does whenever the phone scans the network. */
  announce(device: PretendDevice): void {
    if (!device.connectsToPhone && device.isServing && device.isAnnounced) this.announceAs(device, device);
  }

  /** Lets an impostor announce itself with the id of another device. */
  announceAs(impostor: PretendDevice, { id }: PretendDevice): void {
    if (!this.#isAtHome || !impostor.isOn || !impostor.answersAtHome) return;
    const place = { name: impostor.id, host: impostor.id, port: 3333, addresses: [impostor.address] };
    this.phone.mdnsFound(SERVICE, { ...place, txt: { localDeviceId: id, state: 'NA' } });
  }

  #changeNetwork(network: NetworkState, wifiName: string | null): void {
    this.#network = network;
    this.#wifiName = wifiName;
    this.phone.networkChanged(network);
  }

  #needsPhone({ connectsToPhone, isOn, answersAtHome, sockets }: PretendDevice): boolean {
    return connectsToPhone && isOn && answersAtHome && sockets.size === 0;
  }

  #find(isMeant: (device: PretendDevice) => boolean): PretendDevice | undefined {
    return this.#isAtHome ? [...this.devices.values()].find((one) => one.isOn && isMeant(one)) : undefined;
  }

  #close(id: number): void {
    const socket = this.sockets.get(id);
    if (!socket) return;
    this.sockets.delete(id);
    socket.device.sockets.delete(socket);
    this.phone.tcpClosed(id, null);
  }

  async #travel(timeout = Number.POSITIVE_INFINITY): Promise<void> {
    const milliseconds = this.delay();
    if (milliseconds > timeout) return giveUpAfter(timeout);
    if (milliseconds > 0) await sleep(milliseconds);
  }

  async #sendToDevice(device: PretendDevice, request: HttpRequest): Promise<HttpAnswer> {
    if (!device.answersAtHome) return giveUpAfter(request.timeout);
    if (!device.isServing || device.connectsToPhone) throw new Error('Network Error');
    return device.serve(request);
  }

  async #sendToCloud(request: HttpRequest): Promise<HttpAnswer> {
    if (!this.#network.isInternetReachable) throw new Error('Network Error');
    const given = this.cloud.serve(request, [...this.devices.values()]);
    // However late the answer arrives, it reflects the time of the request.
    await this.cloud.untilReleased(request);
    await this.#travel();
    return given;
  }
}
