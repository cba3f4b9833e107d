import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { expect } from 'vitest';
import { PROOF_OF_POSSESSION } from '../devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from '../devices/simulatedDevice.ts';
import { splitCall } from './devicesPage.ts';
import type { ExampleClient } from './findWrongExamples.ts';

/** Connects to a device like a phone at home. Messages are sent as JSON, such as `{"type":"ping"}`. */
export const connectAtHome = (device: SimulatedDevice): ExampleClient => ({
  send: (message) => device.receive(JSON.parse(message), 'rest'),
});

/** Connects to a device over HTTP. It gets requests such as `PUT /settings {"volume":5}`. */
export const connectOverHttp = (device: SimulatedDevice): ExampleClient => ({
  send: (request) => sendOverHttp(device, request),
});

async function sendOverHttp({ address, record }: SimulatedDevice, request: string): Promise<unknown> {
  const { call, body } = splitCall(request);
  const [method, path] = call.split(' ');
  const response = await fetch(`http://${address}:3333${path}`, {
    method,
    headers: { Authorization: record.accessToken },
    body: JSON.stringify(body),
  });
  return response.json();
}

/**
 * Connects to a new device like a phone. The simulated home has no radio, so this is a TCP connection over which both sides
 * send lines of JSON. They wrap the texts that a real device would get over Bluetooth.
 */
export function connectOverBluetooth({ setUp }: SimulatedDevice) {
  const { port, address } = setUp.advertisement!;
  const socket = connect(port, address);
  const lines = createInterface(socket)[Symbol.asyncIterator]();
  return {
    /**
     * Sends a line such as `pmr-id identify`: an endpoint of the device, and a text for it. Resolves to the answer, as an
     * object if it is one.
     */
    async send(line: string): Promise<unknown> {
      const [, endpoint, text] = /^(\S+) (.*)$/.exec(line)!;
      const request = { id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text };
      socket.write(`${JSON.stringify(request)}\n`);
      const reply = JSON.parse((await lines.next()).value);
      expect(reply).toEqual({ id: 1, answer: expect.any(String) });
      return reply.answer.startsWith('{') ? JSON.parse(reply.answer) : reply.answer;
    },
    close: () => socket.destroy(),
  };
}
