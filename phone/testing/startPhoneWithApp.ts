import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { type IncomingHttpHeaders, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pack } from 'msgpackr';
import { WebSocket } from 'ws';
import { startPhone } from '../startPhone.ts';

export interface Answer {
  status: number;
  headers: IncomingHttpHeaders;
  body: string;
}

export interface PhoneWithApp {
  /** The secret that the page needs to connect. */
  token: string;
  /** The port of the page. */
  port: number;
  /** Contains the folder "app", and the folder "data" with everything that the phone stores. */
  folder: string;
  /** Requests exactly this path, while `fetch` would normalise it. */
  get(path: string, headers?: Record<string, string>): Promise<Answer>;
  /** Connects like the page that the phone has served, except for these headers and this token. */
  connect(page: string, differences?: { headers?: object; token?: string }): WebSocket;
  close(): Promise<void>;
}

interface Call {
  /** The phone's answer has the same id. */
  id?: string;
  method?: string;
  args?: unknown;
}

/** Packs a call of one of the phone's methods, which the app's page can send over its connection. */
export const packCall = ({ id, method, args }: Call) => pack({ t: 'q', i: id, m: method, a: args });

/** Starts a phone with an app that consists of an empty page and a script. */
export async function startPhoneWithApp(settings?: Record<string, string>): Promise<PhoneWithApp> {
  const folder = await mkdtemp(join(tmpdir(), 'phone-'));
  const appFolder = join(folder, 'app');
  await mkdir(join(appFolder, 'assets'), { recursive: true });
  await writeFile(join(appFolder, 'index.html'), '<!doctype html><head><title>App</title></head>');
  await writeFile(join(appFolder, 'assets', 'app.js'), 'start()');
  const phone = await startPhone({
    folder: join(folder, 'data'),
    address: '127.0.12.1', // only devices use this address, while pages connect to 127.0.0.1
    appFolder,
    settings,
  });
  const { token } = phone;
  const { port } = new URL(phone.url);
  return {
    token,
    port: Number(port),
    folder,
    get: (path, headers) =>
      new Promise((resolve, reject) => {
        request({ host: '127.0.0.1', port, path, headers }, async (answer) =>
          resolve({ status: answer.statusCode ?? 0, headers: answer.headers, body: await text(answer) }),
        )
          .on('error', reject)
          .end();
      }),
    connect(page, { headers = {}, token = phone.token } = {}) {
      const host = `127.0.0.1:${port}`;
      return new WebSocket(`ws://${host}/phone?page=${page}`, ['phone', token], {
        headers: { Origin: `http://${host}`, ...headers },
      });
    },
    async close() {
      await phone.close();
      await rm(folder, { recursive: true });
    },
  };
}
