import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import { type WebSocket, WebSocketServer } from 'ws';
import type { PhoneCalls, PhoneEvents } from './calls.ts';
import type { Guard } from './guard.ts';

export interface PageSession {
  calls: PhoneCalls;
  /** Ends all that the page had open. */
  close(): void;
}

export interface PageLinks {
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  /** The page that holds the phone, if there is one. */
  readonly page: PhoneEvents | null;
  close(): Promise<void>;
}

/** A whole stored state may travel in one message. */
const MAX_MESSAGE = 256 * 1024 * 1024;

const messages = new Packr({ useRecords: false, moreTypes: true });

/** Which page had the phone last, kept beside its data: a phone that starts anew knows by it whose they are. */
export interface LastPage {
  name: string | null;
  keep(name: string): Promise<void>;
}

/**
 * The WebSocket to the page. One page holds the phone: a page that has just been opened
 * takes it over, one that only lost its connection gets it back if no other page came since.
 */
export function createPageLinks(
  guard: Guard,
  last: LastPage,
  open: (tell: PhoneEvents) => PageSession,
): PageLinks {
  const server = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_MESSAGE,
    handleProtocols: () => 'phone',
  });
  let holder: { page: PhoneEvents; dismiss(): void } | null = null;
  let lastPage = last.name;

  function welcome(socket: WebSocket, name: string, isReturning: boolean) {
    const calls: Partial<PhoneCalls> = Object.create(null);
    const link = createLink(socket, calls);
    if (isReturning && lastPage !== name) {
      if (holder) link.page.takenOver();
      else link.page.outdated();
      socket.close();
      return;
    }
    holder?.dismiss();
    if (lastPage !== name) last.keep(name).catch(() => {}); // then it begins anew after the phone does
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
        socket.on('error', () => {}); // whoever it was may be gone already
        socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
        return;
      }
      const search = new URLSearchParams(query);
      server.handleUpgrade(request, socket, head, (opened) =>
        welcome(opened, search.get('page') ?? '', search.has('returning')),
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
  let isOver = false;
  const remote = createBirpc<PhoneEvents, Partial<PhoneCalls>>(calls, {
    post: (message: Uint8Array) => socket.send(message),
    on(handler) {
      socket.on('message', (message) => {
        if (isOver) return;
        Promise.resolve(handler(message)).catch((error) => {
          // The phone goes on; and a page that has left needs no answer.
          if (socket.readyState === socket.OPEN)
            console.error(`A message of the page makes no sense: ${error.message}`);
        });
      });
    },
    serialize: (message) => messages.pack(message),
    deserialize: (message) => messages.unpack(message),
    timeout: -1,
  });
  socket.on('error', () => {}); // "close" follows and says all there is to say
  const page = Object.fromEntries(
    Object.keys(EVENTS).map((name) => [
      name,
      (...args: unknown[]) => {
        const tell = (answered.has(name) ? remote.$call : remote.$callEvent) as Tell;
        return tell(name, ...args).catch(() => {}); // it has just left
      },
    ]),
  );
  const end = () => {
    isOver = true;
    remote.$close();
  };
  return { page: page as unknown as PhoneEvents, end };
}

/** These tell the phone when the page is done with them. */
const answered: ReadonlySet<string> = new Set<keyof PhoneEvents>(['tcpData', 'udpMessage']);

type Tell = (name: string, ...args: unknown[]) => Promise<void>;
