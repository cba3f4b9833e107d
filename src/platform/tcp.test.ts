import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { listen } from '../../phone/testing/listen';
import { connectTcp, listenTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app connects to devices, and devices can connect to a server of the app.

/** The address of the test's devices. */
const DEVICE = '127.0.20.77';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

describe('a connection to a device', () => {
  it('delivers everything in order, even what arrives before the app listens', async () => {
    const port = await startDevice((device) => {
      device.write('hello ');
      device.pipe(device); // sends everything back
    });
    const socket = await connectTcp({ host: DEVICE, port });
    const numbers = Array.from({ length: 200 }, (_, index) => `${index},`);

    for (const number of numbers) void socket.write(Buffer.from(number));
    void socket.end();
    await new Promise((resolve) => setTimeout(resolve, 30)); // most of the answer has arrived by now

    expect(await readAll(socket)).toBe(`hello ${numbers.join('')}`);
  });

  it('accepts nothing more after it was closed', async () => {
    const port = await startDevice((device) => device.end());
    const socket = await connectTcp({ host: DEVICE, port });
    await readAll(socket); // until the device has closed the connection

    await expect(socket.write(Buffer.from('late'))).rejects.toThrow('Socket is closed');
  });

  it('comes from the phone’s own address', async () => {
    const port = await startDevice((device) => device.end(String(device.remoteAddress)));

    expect(await readAll(await connectTcp({ host: DEVICE, port }))).toBe(phone.address);
  });

  it('fails if the device refuses it', async () => {
    await expect(connectTcp({ host: DEVICE, port: 1 })).rejects.toThrow('ECONNREFUSED');
  });

  it('reports an error if the device drops it', async () => {
    const port = await startDevice((device) => device.once('data', () => device.resetAndDestroy()));
    const socket = await connectTcp({ host: DEVICE, port });

    void socket.write(Buffer.from('x'));

    const error = await new Promise<Error | null>((resolve) => socket.onClose(resolve));
    expect(error?.message).toContain('ECONNRESET');
    expect(socket.isClosed).toBe(true);
  });

  it('closes when the phone is lost, and can’t be used any more', async () => {
    const port = await startDevice((device) => device.on('error', () => {}));
    const socket = await connectTcp({ host: DEVICE, port });
    const closed = new Promise<Error | null>((resolve) => socket.onClose(resolve));

    await phone.stop();

    expect((await closed)?.message).toBe('Socket is closed');
    await expect(socket.write(Buffer.from('x'))).rejects.toThrow('Socket is closed');
    await expect(connectTcp({ host: DEVICE, port })).rejects.toThrow('The phone is not connected');
  });
});

describe('a connection over TLS', () => {
  it('accepts a device’s self-signed certificate', async () => {
    const device = createTlsServer({ key: SELF_SIGNED, cert: SELF_SIGNED }, (socket) => socket.pipe(socket));
    const port = await listen(device, DEVICE);

    const socket = await connectTcp({ host: DEVICE, port, tls: true });
    void socket.write(Buffer.from('hello'));
    void socket.end();

    expect(await readAll(socket)).toBe('hello');
  });

  it('fails if the device doesn’t answer in time', async () => {
    const port = await startDevice(() => {});

    const connecting = connectTcp({ host: DEVICE, port, tls: true, timeout: 50 });

    await expect(connecting).rejects.toThrow('ETIMEDOUT');
  });
});

describe('a server of the app', () => {
  const received: string[] = [];
  let port: number;

  beforeEach(async () => {
    received.length = 0;
    const server = await listenTcp(0, (socket) => {
      socket.onData((bytes) => received.push(String(Buffer.from(bytes))));
    });
    port = server.port;
  });

  /** Connects as a device does, and sends a text. Rejects if the server can't be reached. */
  async function send(host: string, text: string): Promise<void> {
    const device = connect({ host, port, localAddress: DEVICE });
    await once(device, 'connect');
    device.end(text);
  }

  it('is reached only at the phone’s address', async () => {
    await send(phone.address, 'hello');
    await expect.poll(() => received).toEqual(['hello']);

    await expect(send('127.0.0.1', 'hello')).rejects.toThrow('ECONNREFUSED');
  });

  it('listens again when the phone has restarted', async () => {
    await phone.restart();

    await expect.poll(() => send(phone.address, 'hello').then(() => 'sent', String)).toBe('sent');
    await expect.poll(() => received).toEqual(['hello']);
  });
});

/** Starts a TCP server at the device's address, and returns its port. */
const startDevice = (serve: (device: Socket) => void) => listen(createServer(serve), DEVICE);

/** Returns everything that a socket receives until it closes. */
async function readAll(socket: TcpSocket): Promise<string> {
  let received = '';
  socket.onData((bytes) => {
    received += String(Buffer.from(bytes));
  });
  await new Promise((resolve) => socket.onClose(resolve));
  return received;
}

/** Key and certificate of a lamp that exists only in this test. */
const SELF_SIGNED = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQg1XQxzXo3YtMWXROl
g/pn9gYPMWnDKWx1r++qvYSUcUehRANCAATUKMyOgSJQ8YY1jfxLKuUp3WirCL2r
u84spB04g1mnWRl9Wdt/6pRTbQ1d4mY7H7yX4651H+wDq3ag8q9Rv3Nj
-----END PRIVATE KEY-----
-----BEGIN CERTIFICATE-----
MIIBdTCCARugAwIBAgIUUNFu9NG9A6R8RAx7n+yZdg9hdqowCgYIKoZIzj0EAwIw
DzENMAsGA1UEAwwEbGFtcDAgFw0yNjEyMjIyMzU5MDlaGA8yMTI2MTEyODIzNTkw
OVowDzENMAsGA1UEAwwEbGFtcDBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABNQo
zI6BIlDxhjWN/Esq5SndaKsIvau7ziykHTiDWadZGX1Z23/qlFNtDV3iZjsfvJfj
rnUf7AOrdqDyr1G/c2OjUzBRMB0GA1UdDgQWBBQHfCE7uCxbRs1oHpkz2x6ZCnoY
PjAfBgNVHSMEGDAWgBQHfCE7uCxbRs1oHpkz2x6ZCnoYPjAPBgNVHRMBAf8EBTAD
AQH/MAoGCCqGSM49BAMCA0gAMEUCIAzgFEl2Zkxw0ms56JdYJs40LRC0vmGUrW7Y
acE4kcplAiEAxPSF95jQEUoMqivX2oprzM/EMFaX2sl23o4z7UikWDo=
-----END CERTIFICATE-----`;
