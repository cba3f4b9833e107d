import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { connectTcp, listenTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { openUdp } from './udp';

const DEVICE = '127.0.20.77';
const bytes = (text: string) => new TextEncoder().encode(text);
const text = (content: Uint8Array) => new TextDecoder().decode(content);

let phone: TestPhone;
const ends: (() => void)[] = [];
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(async () => {
  for (const end of ends.splice(0)) end();
  await phone.close();
});

async function startDevice(serve: Parameters<typeof createServer>[1]): Promise<number> {
  const server = createServer(serve);
  server.listen(0, DEVICE);
  await once(server, 'listening');
  ends.push(() => server.close());
  return (server.address() as AddressInfo).port;
}

/** Returns everything that a socket receives until it closes. */
async function readAll(socket: TcpSocket): Promise<string> {
  let received = '';
  socket.onData((part) => {
    received += text(part);
  });
  await new Promise((resolve) => socket.onClose(resolve));
  return received;
}

it('delivers all bytes in order, including those sent right after connecting and right before closing', async () => {
  const port = await startDevice((device) => {
    device.write(`hello ${device.remoteAddress} `);
    device.pipe(device);
  });
  const socket = await connectTcp({ host: DEVICE, port });
  for (let i = 0; i < 200; i++) void socket.write(bytes(`${i},`));
  void socket.end();
  await new Promise((resolve) => setTimeout(resolve, 30)); // a listener that is added late misses nothing
  const expected = Array.from({ length: 200 }, (_, i) => `${i},`).join('');
  expect(await readAll(socket)).toBe(`hello ${phone.address} ${expected}`);
  await expect(socket.write(bytes('late'))).rejects.toThrow('Socket is closed');
});

it('reports refused and dropped connections', async () => {
  const port = await startDevice((device) => device.once('data', () => device.resetAndDestroy()));
  await expect(connectTcp({ host: DEVICE, port: 1 })).rejects.toThrow('ECONNREFUSED');
  const socket = await connectTcp({ host: DEVICE, port });
  void socket.write(bytes('x'));
  const error = await new Promise<Error | null>((resolve) => socket.onClose(resolve));
  expect(error?.message).toContain('ECONNRESET');
  expect(socket.isClosed).toBe(true);
});

it('connects over TLS to a device with a self-signed certificate', async () => {
  const device = createTlsServer({ key: SELF_SIGNED, cert: SELF_SIGNED }, (socket) => socket.pipe(socket));
  device.listen(0, DEVICE);
  await once(device, 'listening');
  ends.push(() => device.close());
  const { port } = device.address() as AddressInfo;
  const socket = await connectTcp({ host: DEVICE, port, tls: true });
  void socket.write(bytes('hello'));
  void socket.end();
  expect(await readAll(socket)).toBe('hello');

  const silent = await startDevice(() => {});
  await expect(connectTcp({ host: DEVICE, port: silent, tls: true, timeout: 50 })).rejects.toThrow(
    'ETIMEDOUT',
  );
});

it('accepts connections only on its own address, and again after the phone was restarted', async () => {
  const greetings: string[] = [];
  const server = await listenTcp(0, (socket) => {
    socket.onData((part) => greetings.push(text(part)));
  });
  const greet = async (host: string, word: string) => {
    const device = connect({ host, port: server.port, localAddress: DEVICE });
    await once(device, 'connect');
    device.end(word);
  };
  await greet(phone.address, 'first');
  await expect.poll(() => greetings).toEqual(['first']);
  await expect(greet('127.0.0.1', 'astray')).rejects.toThrow('ECONNREFUSED');

  await phone.restart();
  await expect
    .poll(() =>
      greet(phone.address, 'second').then(
        () => true,
        () => false,
      ),
    )
    .toBe(true);
  await expect.poll(() => greetings).toEqual(['first', 'second']);
});

it('closes its connections when the phone is lost, and rejects further writes', async () => {
  const port = await startDevice((device) => device.on('error', () => {}));
  const socket = await connectTcp({ host: DEVICE, port });
  const closed = new Promise<Error | null>((resolve) => socket.onClose(resolve));
  await phone.stop();
  expect((await closed)?.message).toBe('Socket is closed');
  await expect(socket.write(bytes('x'))).rejects.toThrow('Socket is closed');
  await expect(connectTcp({ host: DEVICE, port })).rejects.toThrow('The phone is not connected');
});

it.each(['255.255.255.255', '127.255.255.255'])(
  'broadcasts to %s from its own address, and receives answers and other broadcasts',
  async (everyone) => {
    const device = createSocket({ type: 'udp4', reuseAddr: true });
    ends.push(() => device.close());
    device.bind(0, '0.0.0.0');
    await once(device, 'listening');
    device.setBroadcast(true);

    const socket = await openUdp(device.address().port);
    const received: string[] = [];
    socket.onMessage((part, from) => received.push(`${text(part)} from ${from.port}`));

    const asked = once(device, 'message');
    await socket.send(bytes('who is there'), { address: everyone, port: device.address().port });
    const [question, from] = await asked;
    expect([String(question), from.address, from.port]).toEqual(['who is there', phone.address, socket.port]);
    device.send('me', from.port, from.address);
    device.send('all', socket.port, '127.255.255.255');
    const port = socket.port;
    await expect
      .poll(() => received.toSorted())
      .toEqual([`all from ${port}`, `me from ${port}`, `who is there from ${port}`]);
    await socket.close();
    await expect(socket.send(bytes('x'), from)).rejects.toThrow('Socket is closed');
  },
);

it('reopens a UDP socket after the phone was restarted', async () => {
  const socket = await openUdp(0);
  const received: string[] = [];
  socket.onMessage((part) => received.push(text(part)));
  await phone.restart();
  const device = createSocket('udp4');
  ends.push(() => device.close());
  await expect
    .poll(() => {
      device.send('still there?', socket.port, phone.address);
      return received.length;
    })
    .toBeGreaterThan(0);
});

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
