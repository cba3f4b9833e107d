import type { AddressInfo, Server, Socket } from 'node:net';

/**
 * A server that can be disconnected. `unplug` closes all connections and refuses new ones, and `plugIn` serves again at
 * the same address.
 */
export class Listener {
  #server: Server;
  #sockets = new Set<Socket>();
  #name: string;
  #host: string;
  #port: number;

  constructor(name: string, server: Server, host: string, port: number) {
    this.#name = name;
    this.#server = server;
    this.#host = host;
    this.#port = port;
    server.on('connection', (socket: Socket) => {
      this.#sockets.add(socket);
      socket.once('close', () => this.#sockets.delete(socket));
    });
  }

  plugIn(): Promise<void> {
    if (this.#server.listening) return Promise.resolve();
    return new Promise((resolve, reject) => {
      const onError = (error: NodeJS.ErrnoException) =>
        reject(new Error(explainListenError(error, this.#name, `${this.#host}:${this.#port}`)));
      this.#server.once('error', onError);
      this.#server.listen(this.#port, this.#host, () => {
        this.#server.off('error', onError);
        // Keeps a port that the system has chosen, so that the server comes back at the same one.
        this.#port = (this.#server.address() as AddressInfo).port;
        resolve();
      });
    });
  }

  unplug(): Promise<void> {
    if (!this.#server.listening) return Promise.resolve();
    return new Promise((resolve) => {
      this.#server.close(() => resolve());
      for (const socket of this.#sockets) socket.destroy();
    });
  }

  get isOpen(): boolean {
    return this.#server.listening;
  }

  get port(): number {
    return this.#port;
  }
}

/**
 * A command that adds loopback addresses on a Mac: those for all phones that can be started, for many devices, and for
 * the home's control.
 */
const MAC_ALIAS_COMMAND = 'for a in 10.{2..21} 20.{1..99} 30.1; do sudo ifconfig lo0 alias 127.0.$a; done';

export function explainListenError(error: NodeJS.ErrnoException, name: string, address: string): string {
  if (error.code === 'EADDRINUSE')
    return `${name} cannot start: ${address} is in use. Is the home already running?`;
  if (error.code === 'EADDRNOTAVAIL')
    return `${name} cannot start: this machine has no address ${address}. On a Mac, this command adds all addresses that the home needs, until the next restart:\n${MAC_ALIAS_COMMAND}`;
  return `${name} cannot start at ${address}: ${error.message}`;
}
