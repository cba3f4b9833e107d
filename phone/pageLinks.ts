import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import { type WebSocket, WebSocketServer } from 'ws';
import type { PhoneCalls, PhoneEvents } from './calls.ts';
import type { Guard } from './guard.ts';

export interface PageSession {
  calls: PhoneCalls;
  /** Closes everything that the page has opened. */
  close(): void;
}

export interface PageLinks {
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  /** The page that is using the phone, or null. */
  readonly page: PhoneEvents | null;
  close(): Promise<void>;
}

/** Large enough for the app's whole stored state in one message. */
const MAX_MESSAGE = 256 * 1024 * 1024;

const messages = new Packr({ useRecords: false, moreTypes: true });

/**
 * The last page that has used the phone. Its name is stored with the phone's data, so that a restarted phone still
 * knows which page the data belongs to.
 */
export interface LastPage {
  name: string | null;
  keep(name: string): Promise<void>;
}

/**
 * Accepts WebSocket connections from pages. Only one page can use the phone at a time. A newly opened page takes the
 * phone over. A page that reconnects gets the phone back, unless another page has connected in the meantime.
 */
export function createPageLinks(
  guard: Guard,
  last: LastPage,
  open: (page: PhoneEvents) => PageSession,
): PageLinks {
  const server = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_MESSAGE,
    handleProtocols: () => 'phone',
  });
  let holder: { page: PhoneEvents; dismiss(): void } | null = null;
  let lastPage = last.name;

  function connectPage(socket: WebSocket, name: string, isReturning: boolean) {
    const calls: Partial<PhoneCalls> = Object.create(null);
    const link = createLink(socket, calls);
    if (isReturning && lastPage !== name) {
      if (holder) link.page.takenOver();
      else link.page.outdated();
      socket.close();
      return;
    }
    holder?.dismiss();
    if (lastPage !== name) last.keep(name).catch(() => {}); // if this fails, a restart of the phone also restarts the page
    lastPage = name;
    const session = open(link.page);
    Object.assign(calls, session.calls);
    const end = () => {
      if (holder !== self) return;
      holder = null;
      link.end();
      session.close();
    };
    const self = {
      page: link.page,
      dismiss() {
        link.page.takenOver();
        end();
        socket.close();
      },
    };
    holder = self;
    socket.on('close', end);
  }

  return {
    upgrade(request, socket, head) {
      const protocols = (request.headers['sec-websocket-protocol'] ?? '').split(',').map((one) => one.trim());
      const [path, query] = (request.url ?? '').split('?');
      const isOurs = guard.isForUs(request) && guard.isFromOurPage(request) && guard.isToken(protocols[1]);
      if (!isOurs || path !== '/phone') {
        socket.on('error', () => {}); // the client may already be gone
        socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
        return;
      }
      const search = new URLSearchParams(query);
      server.handleUpgrade(request, socket, head, (opened) =>
        connectPage(opened, search.get('page') ?? '', search.has('returning')),
      );
    },
    get page() {
      return holder?.page ?? null;
    },
    async close() {
      for (const socket of server.clients) socket.terminate();
      await new Promise<void>((resolve) => server.close(() => resolve()));
    },
  };
}

const EVENTS: { [K in keyof PhoneEvents]: true } = {
  tcpAccepted: true,
  tcpData: true,
  tcpClosed: true,
  udpMessage: true,
  udpClosed: true,
  downloadProgress: true,
  mdnsFound: true,
  networkChanged: true,
  provisioning: true,
  codeShown: true,
  linkCame: true,
  takenOver: true,
  outdated: true,
};

function createLink(socket: WebSocket, calls: Partial<PhoneCalls>): { page: PhoneEvents; end(): void } {
  let hasEnded = false;
  const remote = createBirpc<PhoneEvents, Partial<PhoneCalls>>(calls, {
    post: (message: Uint8Array) => socket.send(message),
    on(handler) {
      socket.on('message', (message) => {
        if (hasEnded) return;
        Promise.resolve(handler(message)).catch((error) => {
          // Invalid messages are logged and ignored. After a disconnect, the error only means that an answer couldn't
          // be sent.
          if (socket.readyState === socket.OPEN)
            console.error(`Ignored an invalid message from the page: ${error.message}`);
        });
      });
    },
    serialize: (message) => messages.pack(message),
    deserialize: (message) => messages.unpack(message),
    timeout: -1,
  });
  socket.on('error', () => {}); // handled by "close", which follows
  const page = Object.fromEntries(
    Object.keys(EVENTS).map((name) => [
      name,
      (...args: unknown[]) => {
        const send = (acknowledgedEvents.has(name) ? remote.$call : remote.$callEvent) as SendEvent;
        return send(name, ...args).catch(() => {}); // the page has just left
      },
    ]),
  );
  const end = () => {
    hasEnded = true;
    remote.$close();
  };
  return { page: page as unknown as PhoneEvents, end };
}

/** Events that the page acknowledges once it has handled them. */
const acknowledgedEvents: ReadonlySet<string> = new Set<keyof PhoneEvents>(['tcpData', 'udpMessage']);

type SendEvent = (name: string, ...args: unknown[]) => Promise<void>;
