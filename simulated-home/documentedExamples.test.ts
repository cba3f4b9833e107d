import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type CloudForPhones, startCloudForPhones } from './cloud/testing/startCloudForPhones.ts';
import { encryptAnnouncement } from './devices/cipher.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { createCaller } from './testing/createCaller.ts';
import { readExamples, readSection } from './testing/devicesPage.ts';
import { sendCommand, sendRequest } from './testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// The page docs/devices.md shows developers what they can send to devices and to the cloud, and what is answered:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}
//
// These tests send the examples of its sections to a simulated home, and compare the answers.

describe('devices answer as shown in', () => {
  let home: SimulatedHome;
  beforeEach(async () => {
    home = await startSimulatedHome();
    const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
    await home.addDevice({ name: 'Fountain', ...facts }); // the demo household has none
  });
  afterEach(() => home.close());

  it.each([
    ['Requests over HTTP', 'Shelf strip'],
    ['Messages', 'Sofa lamp'],
    ['Robot vacuum', 'Robot vacuum'],
    ['Pet fountain', 'Fountain'],
    ['What devices do by themselves', 'Sofa lamp'],
  ])('"%s"', async (section, name) => {
    const device = home.device(name);

    for (const { line, call, body, answer } of readExamples(section, home)) {
      // Most examples are only a message. Those of other requests begin with a call, such as "GET /api/v1/system/info".
      const response = call ? await sendRequest(device, call, body) : await sendCommand(device, body!);
      expect.soft(response, line).toMatchObject({ body: answer });
    }
  });

  it('"Over Bluetooth"', async () => {
    const sendOverBluetooth = connectOverBluetooth(await home.unpackLamp());

    for (const { line, answer } of readExamples('Over Bluetooth', home)) {
      const [, endpoint, text] = /^(\S+) (.+)$/.exec(line)!; // such as "pmr-id identify"
      const response = await sendOverBluetooth(endpoint!, text!);
      expect.soft(response, line).toMatchObject({ body: answer });
    }
  });
});

// Lamps announce their state in encrypted form. The page shows an announcement, and which state it contains.
it('a lamp encrypts its state as shown in "Announcements"', () => {
  const section = readSection('Announcements');
  const [, encryptedState] = /^state=(.+)$/m.exec(section)!;
  const [, key, state] = /With the key `(\w+)` this one reads `(.+?)`/.exec(section)!;

  expect(encryptAnnouncement(key!, state!)).toBe(encryptedState);
});

describe('the cloud', () => {
  let home: CloudForPhones;
  beforeEach(async () => {
    home = await startCloudForPhones();
  });
  afterEach(() => home.close());

  it('answers as shown in "Calls"', async () => {
    let app = createCaller(home.cloud);

    for (const { line, call, body, answer } of readExamples('Calls', home)) {
      const response = await app(call, body);
      expect.soft(response.status, `${line}\n→ ${JSON.stringify(response.body)}\n`).toBeLessThan(300);
      if (answer) expect.soft(response.body, line).toMatchObject(answer); // the page leaves out some answers

      // The first calls register a user, log in and delete the account. All others use the demo account.
      if (call === 'POST /auth/register' || call === 'POST /auth/login')
        app = createCaller(home.cloud, response.body as typeof app.account);
      if (call === 'DELETE /auth/profile') app = home.call;
    }
  });

  // In this section, a phone sends an event or a request. The arrow leads to the event that the user's other phones then get:
  //
  //     publishSettings {"customerId":"{account}","timers":[]}
  //     → syncSettings {"timers":[]}
  it('sends other phones the events that are shown in "Events"', async () => {
    const phone = await home.connectPhone();
    const otherPhone = await home.connectPhone();

    for (const { line, call, body, event, answer } of readExamples('Events', home)) {
      otherPhone.received.length = 0; // so that an earlier event can't stand in for a missing one
      if (call.startsWith('POST ')) await home.call(call, body);
      else phone.socket.emit(call, body); // such as "publishSettings"

      await expect.poll(() => otherPhone.received, { message: line }).toContainEqual([event, answer]);
    }
  });
});

/**
 * Returns a function that sends a new lamp a text, and resolves to its response. The simulated home has no radio. Instead,
 * both sides send lines of JSON over TCP, which contain the texts.
 */
function connectOverBluetooth({ setUp }: SimulatedDevice) {
  const { port, address } = setUp.advertisement!;
  const phone = connect(port, address);
  onTestFinished(() => void phone.destroy());
  const lines = createInterface(phone)[Symbol.asyncIterator]();

  return async (endpoint: string, text: string) => {
    const request = { id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text };
    phone.write(`${JSON.stringify(request)}\n`);
    const reply = JSON.parse((await lines.next()).value);
    expect(reply).toEqual({ id: 1, answer: expect.any(String) });
    return { body: reply.answer ? JSON.parse(reply.answer) : undefined }; // some answers are empty
  };
}
