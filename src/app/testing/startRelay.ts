import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import { encodeFrame, FrameReader, FrameType } from '../../../simulated-home/devices/frames';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestApp } from './startTestApp';

interface RelayOptions {
  address: string;
  lamp: SimulatedDevice;
  /** Whether the relay holds back the lamp's proof that it has its key, until `forwardProof` is called. */
  delaysProof?: boolean;
}

/**
 * Starts a man in the middle, which ends with the test. The relay calls the lamp as phones do, and connects to the app
 * in the lamp's name. It forwards the messages of both until the lamp has proved that it has its key. From then on, it
 * withholds all commands, and answers them itself.
 */
export async function startRelay(app: TestApp, { address, lamp, delaysProof }: RelayOptions) {
  let forwardProof = () => {};
  const forwarding = new Promise<void>((resolve) => {
    forwardProof = resolve;
  });
  if (!delaysProof) forwardProof();
  const relay = {
    /** How often the app has closed the relay's connection after the lamp's proof. */
    rejections: 0,
    /** How many messages of the app the relay has withheld from the lamp. */
    withheldMessages: 0,
    forwardProof,
  };

  function forward(lampEnd: Socket): void {
    const phoneEnd = connect({ host: app.address, port: 3333, localAddress: address });
    const fromLamp = new FrameReader();
    const fromPhone = new FrameReader();
    let isProven = false;
    lampEnd.on('data', async (bytes) => {
      const isProof = fromLamp.push(bytes).some(({ type }) => type === FrameType.encrypted);
      if (isProof) await forwarding;
      phoneEnd.write(bytes);
      isProven ||= isProof;
    });
    phoneEnd.on('data', (bytes) => {
      for (const { type, payload } of fromPhone.push(bytes))
        if (isProven) {
          relay.withheldMessages++;
          phoneEnd.write(encodeFrame(FrameType.plain, Buffer.from('{"type":"pong"}')));
        } else lampEnd.write(encodeFrame(type, payload));
    });
    phoneEnd.on('close', () => {
      if (isProven) relay.rejections++;
      lampEnd.destroy();
    });
    lampEnd.on('close', () => phoneEnd.destroy());
    // "close" follows
    lampEnd.on('error', () => {});
    phoneEnd.on('error', () => {});
    onClose.push(() => lampEnd.destroy());
  }

  const server = createServer(forward);
  const caller = createSocket({ type: 'udp4', reuseAddr: true });
  const onClose: (() => unknown)[] = [() => caller.close(), () => server.close()];
  server.listen(3333, address);
  caller.bind(0, address);
  await Promise.all([once(server, 'listening'), once(caller, 'listening')]);
  caller.setBroadcast(true);
  const calling = setInterval(() => caller.send(`PMR-SYN;${lamp.deviceId}`, 2222, '127.255.255.255'), 20);
  function stop(): void {
    clearInterval(calling);
    for (const close of onClose.splice(0)) close();
  }
  onTestFinished(stop);
  return Object.assign(relay, { stop });
}
