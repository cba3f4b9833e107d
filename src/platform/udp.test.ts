import { createSocket, type Socket as UdpDevice } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { openUdp } from './udp';

let phone: TestPhone;
let device: UdpDevice;

beforeEach(async () => {
  phone = await startTestPhone();
  device = createSocket({ type: 'udp4', reuseAddr: true });
  device.bind(0, '0.0.0.0');
  await once(device, 'listening');
  device.setBroadcast(true);
});
afterEach(async () => {
  device.close();
  await phone.close();
});

it.each(['255.255.255.255', '127.255.255.255'])(
  'a UDP socket sends a broadcast to %s from the phone’s address',
  async (everyone) => {
    const socket = await openUdp(device.address().port);

    const questionArrives = once(device, 'message');
    await socket.send(Buffer.from('who is there'), { address: everyone, port: device.address().port });

    const [question, sender] = await questionArrives;
    expect(String(question)).toBe('who is there');
    expect(sender).toMatchObject({ address: phone.address, port: socket.port });
  },
);

it('a UDP socket receives answers and broadcasts, including its own', async () => {
  const socket = await openUdp(device.address().port);
  const received: string[] = [];
  socket.onMessage((bytes) => received.push(String(Buffer.from(bytes))));

  await socket.send(Buffer.from('its own'), { address: '127.255.255.255', port: socket.port });
  device.send('an answer', socket.port, phone.address);
  device.send('a broadcast', socket.port, '127.255.255.255');

  await expect.poll(() => received.toSorted()).toEqual(['a broadcast', 'an answer', 'its own']);
});

it('a UDP socket reports the port of the sender', async () => {
  const socket = await openUdp(0);
  const senders: number[] = [];
  socket.onMessage((_, { port }) => senders.push(port));

  device.send('hello', socket.port, phone.address);

  await expect.poll(() => senders).toEqual([device.address().port]);
});

it('a UDP socket refuses to send after it was closed', async () => {
  const socket = await openUdp(0);
  await socket.close();

  const sending = socket.send(Buffer.from('x'), { address: '127.0.20.77', port: device.address().port });

  await expect(sending).rejects.toThrow('Socket is closed');
});

it('a UDP socket opens again when the phone has restarted', async () => {
  const socket = await openUdp(0);
  const received: string[] = [];
  socket.onMessage((bytes) => received.push(String(Buffer.from(bytes))));

  await phone.restart();

  await expect
    .poll(() => {
      device.send('hello', socket.port, phone.address);
      return received;
    })
    .toContain('hello');
});
