import { randomBytes } from 'node:crypto';
import { createSocket, type Socket as DatagramSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer, type Server, type Socket } from 'node:net';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import { CipherChain } from './cipher.ts';
import { encodeFrame, FrameReader, FrameType } from './frames.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

// Lamps of the first generation connect to phones at home. Either a lamp answers a phone's broadcast, or a phone answers the
// lamp's.

const BROADCAST_ADDRESS = '127.255.255.255';
const BROADCAST_PORT = 2222;

const log = vi.fn();
let home: SimulatedHome;
let lamp: SimulatedDevice;
let phone: Server;
let broadcaster: DatagramSocket;

beforeEach(async () => {
  home = await startSimulatedHome({ log });
  lamp = home.device('Kitchen lamp');
  const phoneAddress = `${home.subnet}.202`;
  phone = createServer().listen(3333, phoneAddress);
  broadcaster = createSocket('udp4').bind(0, phoneAddress);
  await Promise.all([once(phone, 'listening'), once(broadcaster, 'listening')]);
  broadcaster.setBroadcast(true);
});
afterEach(async () => {
  phone.close();
  broadcaster.close();
  await home.close();
});

it('a lamp connects to a phone that broadcasts the lamp’s id, and reports its state', async () => {
  const connection = await broadcastIdAndAcceptLamp();

  // Apps add the time to all messages. Without other values, a request asks for the state.
  connection.send({ type: 'request', ts: Date.now() });

  expect(await connection.receive()).toMatchObject({ type: 'status', status: 'off' });
});

it('a lamp changes its state for the phone, and logs the new one', async () => {
  const connection = await broadcastIdAndAcceptLamp();
  const newState = { status: 'on', brightness: { percentage: 45 } };

  connection.send({ type: 'request', ts: Date.now(), ...newState });

  expect(await connection.receive()).toEqual({ type: 'status', ...newState });
  expect(lamp.state).toMatchObject(newState);
  expect(log).toHaveBeenLastCalledWith('Kitchen lamp: on, 45 %, 2700 K');
});

it('a lamp reports to the phone that its wall switch was pressed', async () => {
  const connection = await broadcastIdAndAcceptLamp();

  lamp.change({ status: 'on' }); // as the wall switch does

  expect(await connection.receive()).toEqual({ type: 'statechange', status: 'on' });
});

it('a lamp looks for phones after a power cut, and connects to the one that answers', async () => {
  const connection = await broadcastIdAndAcceptLamp();
  await lamp.unplug();
  await expect(connection.receive()).rejects.toThrow('The lamp has closed the connection');

  await answerBroadcastsOfLamp();
  const nextConnection = acceptLamp();
  await lamp.plugIn();
  const newConnection = await nextConnection;

  newConnection.send({ type: 'ping' });
  expect(await newConnection.receive()).toEqual({ type: 'pong' });
  expect(lamp.journal.list('ping')).toHaveLength(1); // the lamp got the message only once
});

function broadcastIdAndAcceptLamp() {
  const idOfAnotherLamp = 'ffffffffffff';
  broadcaster.send(`PMR-SYN;${idOfAnotherLamp},${lamp.deviceId}`, BROADCAST_PORT, BROADCAST_ADDRESS);
  return acceptLamp();
}

/** From now on, the phone answers the lamp's broadcasts, until the test ends. */
async function answerBroadcastsOfLamp() {
  const listener = createSocket({ type: 'udp4', reuseAddr: true }).bind(BROADCAST_PORT, BROADCAST_ADDRESS);
  onTestFinished(() => void listener.close());
  await once(listener, 'listening');
  listener.on('message', (message, { address, port }) => {
    const isFromLamp = address === lamp.address && String(message) === 'PMR-SYN';
    if (isFromLamp) broadcaster.send('PMR-ACK', port, address);
  });
}

/** Accepts the lamp's connection as described in docs/devices.md, "The encrypted link". */
async function acceptLamp() {
  const [socket] = await once(phone, 'connection');
  onTestFinished(() => socket.destroy());
  const frames = readFrames(socket);
  const receivePayload = async () => {
    const { value: frame } = await frames.next();
    if (!frame) throw new Error('The lamp has closed the connection');
    return frame.payload;
  };
  const greeting = await receivePayload();
  expect(JSON.parse(String(greeting))).toMatchObject({ ident: { unit_id: lamp.deviceId } });
  const bytesOfPhone = randomBytes(8);
  socket.write(encodeFrame(FrameType.iv, bytesOfPhone));
  const bytesOfLamp = await receivePayload();

  const { aesKey } = lamp.record;
  const encryption = new CipherChain(aesKey, Buffer.concat([bytesOfPhone, bytesOfLamp]));
  const decryption = new CipherChain(aesKey, Buffer.concat([bytesOfLamp, bytesOfPhone]));
  return {
    send: (message: object) =>
      socket.write(encodeFrame(FrameType.encrypted, encryption.encrypt(JSON.stringify(message)))),
    /** Resolves to the lamp's next message. */
    receive: async () => JSON.parse(decryption.decrypt(await receivePayload())),
  };
}

async function* readFrames(socket: Socket) {
  const reader = new FrameReader();
  for await (const chunk of socket) yield* reader.push(chunk);
}
