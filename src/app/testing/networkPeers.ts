import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { connect } from 'node:net';
import { onTestFinished } from 'vitest';
import { EncryptedLink } from '../../../simulated-home/devices/encryptedLink';
import { encodeFrame, FrameType } from '../../../simulated-home/devices/frames';
import { MdnsResponder } from '../../../simulated-home/devices/mdnsResponder';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestApp } from './startTestApp';

/*
 * Anything on the home network can claim to be one of the devices: a stranger, or the device itself at a new address.
 * Whatever these functions start ends with the test.
 */

interface Claim {
  /** The address from which the connection comes. */
  from: string;
  lamp: SimulatedDevice;
  aesKey: string;
  firmwareVersion: string;
  /** How long each answer takes, in milliseconds. */
  delay?: number;
}

/**
 * Connects to the app as lamps do, and claims to be one of them. Resolves when the app has sent its first encrypted
 * message, which only the real lamp can answer.
 */
export async function connectAsLamp(app: TestApp, { from, lamp, aesKey, firmwareVersion, delay = 0 }: Claim) {
  const socket = connect({ host: app.address, port: 3333, localAddress: from });
  onTestFinished(() => void socket.destroy());
  socket.on('error', () => {}); // "close" follows
  await once(socket, 'connect');
  const link = new EncryptedLink({
    ident: { unit_id: lamp.deviceId, fw_version: firmwareVersion },
    aesKey,
    createIvHalf: () => randomBytes(8),
    send: (bytes) => socket.write(bytes),
    onMessage: ({ type }) => {
      const answer = type === 'ping' ? { type: 'pong' } : { type: 'status', status: 'off' };
      setTimeout(() => link.send(answer), delay);
    },
  });
  socket.on('data', (bytes) => {
    try {
      link.receive(bytes);
    } catch {
      // Without the lamp's key, this can't be decrypted.
    }
  });
  const closed = new Promise<void>((resolve) => socket.once('close', () => resolve()));
  await once(socket, 'data'); // the app's half of the initialisation vectors
  await once(socket, 'data');
  return {
    /** Resolves when the app has closed the connection. */
    closed,
    /** Sends a message without encrypting it. */
    sendPlain: (message: object) =>
      socket.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(message)))),
  };
}

interface DeviceServerOptions {
  address: string;
  /** The id under which the server answers. */
  deviceId: string;
  /** Whether the server refuses the token of every request. By default, it accepts any. */
  refusesTokens?: boolean;
}

/** Starts a server like that of newer devices. Returns the tokens that it receives. */
export async function startDeviceServer({ address, deviceId, refusesTokens }: DeviceServerOptions) {
  const receivedTokens: string[] = [];
  const server = createServer(({ headers }, response) => {
    receivedTokens.push(headers.authorization ?? '');
    response.writeHead(refusesTokens ? 401 : 200, { 'Content-Type': 'application/json' });
    response.end(JSON.stringify({ type: 'pong', device_id: deviceId }));
  });
  server.listen(3333, address);
  await once(server, 'listening');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return { receivedTokens };
}

/** Announces to the whole network that a device is at this address. */
export function announceDevice({ deviceId, productId }: SimulatedDevice, address: string): void {
  const responder = new MdnsResponder();
  onTestFinished(() => responder.close());
  responder.add(deviceId, () => ({
    host: `x${deviceId}`,
    address,
    port: 3333,
    txt: { localDeviceId: deviceId, productName: productId, state: 'not encrypted with the key' },
  }));
}
