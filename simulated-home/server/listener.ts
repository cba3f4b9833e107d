import type { AddressInfo, Server, Socket } from 'node:net';

/**
 * A server with a network cable: `unplug` ends every connection and refuses new ones, `plugIn`
 * serves again at the same address.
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
        reject(new Error(explain(error, this.#name, `${this.#host}:${this.#port}`)));
      this.#server.once('error', onError);
      this.#server.listen(this.#port, this.#host, () => {
        this.#server.off('error', onError);
        // A port that the system chose stays the same when the server comes back.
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

/** Those of all phones that may be started, of many devices and of the home's control. */
const LINE_FOR_A_MAC = 'for a in 10.{2..21} 20.{1..99} 30.1; do sudo ifconfig lo0 alias 127.0.$a; done';

/** One sentence for what a person can do something about. */
export function explain(error: NodeJS.ErrnoException, name: string, address: string): string {
  if (error.code === 'EADDRINUSE')
    return `${name} cannot start: ${address} is in use. Is the home already running?`;
  if (error.code === 'EADDRNOTAVAIL')
    return `${name} cannot start: this machine has no address ${address}. A Mac has all that the home needs after this line, until it restarts:\n${LINE_FOR_A_MAC}`;
  return `${name} cannot start at ${address}: ${error.message}`;
}
