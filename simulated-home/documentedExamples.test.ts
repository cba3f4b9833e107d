import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type CloudForPhones, startCloudForPhones } from './cloud/testing/startCloudForPhones.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { createCaller } from './testing/createCaller.ts';
import { type Example, readExamples } from './testing/devicesPage.ts';
import { sendCommand, sendRequest } from './testing/sendCommand.ts';

// The page docs/devices.md shows developers what they can send to devices and to the cloud, and what is answered:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}
//
// These tests send the examples of its sections to a simulated home, and compare the answers.

let home: CloudForPhones;
beforeEach(async () => {
  home = await startCloudForPhones();
});
afterEach(() => home.close());

describe('devices answer as shown in', () => {
  it.each([
    ['Messages', 'Sofa lamp'],
    ['What devices do by themselves', 'Sofa lamp'],
    ['Robot vacuum', 'Robot vacuum'],
  ])('"%s"', async (section, device) => {
    await expectAnswers(section, async ({ body }) => (await sendCommand(home.device(device), body!)).body);
  });

  it('"Requests over HTTP"', async () => {
    const strip = home.device('Shelf strip');

    await expectAnswers(
      'Requests over HTTP',
      async ({ call, body }) => (await sendRequest(strip, call, body)).body,
    );
  });

  it('"Pet fountain"', async () => {
    const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
    const fountain = await home.addDevice({ name: 'Fountain', ...facts });

    await expectAnswers(
      'Pet fountain',
      async ({ call, body }) => (await sendRequest(fountain, call, body)).body,
    );
  });

  it('"Over Bluetooth"', async () => {
    const { productId, hardwareRevision, firmwareVersion } = home.device('Sofa lamp').record;
    const newLamp = await home.unpack({ name: 'New lamp', productId, hardwareRevision, firmwareVersion });
    const sendOverBluetooth = connectOverBluetooth(newLamp);

    await expectAnswers('Over Bluetooth', async ({ call, body }) => {
      const [endpoint, word] = call.split(' '); // such as "pmr-id identify", or "pmr-data" with a body
      const answer = await sendOverBluetooth(endpoint!, body ? JSON.stringify(body) : word!);
      return answer === '' ? undefined : JSON.parse(answer);
    });
  });
});

// The first calls create an account, log in with it and delete it. All others belong to the demo account.
it('the cloud answers as shown in "Calls"', async () => {
  let app = createCaller(home.cloud);

  await expectAnswers('Calls', async ({ line, call, body, answer }) => {
    const response = await app(call, body);
    expect.soft(response.status, `${line}\n→ ${JSON.stringify(response.body)}\n`).toBeLessThan(300);

    // The cloud answers a registration or a login with the account that later calls need.
    if (/register$|login$/.test(call)) app = createCaller(home.cloud, response.body as typeof app.account);
    if (call === 'DELETE /auth/profile') app = home.call;
    return answer ? response.body : undefined; // the page leaves out some answers
  });
});

// In this section, an arrow leads to the event that the user's other phones get from the cloud:
//
//     publishSettings {"customerId":"{account}","timers":[]}
//     → syncSettings {"timers":[]}
it('a phone gets the events that are shown when another phone sends something', async () => {
  const phone = await home.connectPhone();
  const otherPhone = await home.connectPhone();

  for (const { line, call, body, event, answer } of readExamples('Events', home)) {
    otherPhone.received.length = 0; // so that an earlier event can't stand in for a missing one
    if (call.startsWith('POST ')) await home.call(call, body);
    else phone.socket.emit(call, body);

    await expect.poll(() => otherPhone.received, { message: line }).toContainEqual([event, answer]);
  }
});

/**
 * Sends all examples of a section, and compares the answers with those on the page. Where the page shows no answer, `send`
 * must resolve to undefined.
 */
async function expectAnswers(section: string, send: (example: Example) => Promise<unknown>) {
  for (const example of readExamples(section, home)) {
    const answer = await send(example);
    if (example.answer) expect.soft(answer, example.line).toMatchObject(example.answer);
    else expect.soft(answer, `${example.line}\n→ is missing on the page`).toBeUndefined();
  }
}

/**
 * Returns a function that sends a new lamp a text, and resolves to its answer. The simulated home has no radio. Instead, both
 * sides send lines of JSON over TCP, which contain the texts.
 */
function connectOverBluetooth({ setUp }: SimulatedDevice) {
  const { port, address } = setUp.advertisement!;
  const phone = connect(port, address);
  onTestFinished(() => void phone.destroy());
  const lines = createInterface(phone)[Symbol.asyncIterator]();

  return async (endpoint: string, text: string): Promise<string> => {
    const request = { id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text };
    phone.write(`${JSON.stringify(request)}\n`);
    const reply = JSON.parse((await lines.next()).value);
    expect(reply).toEqual({ id: 1, answer: expect.any(String) });
    return reply.answer;
  };
}
