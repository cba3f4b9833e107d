import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type CloudForPhones, startCloudForPhones } from './cloud/testing/startCloudForPhones.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { createCaller } from './testing/createCaller.ts';
import { readExamples, readTableExamples } from './testing/devicesPage.ts';
import { sendCommand } from './testing/sendCommand.ts';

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
    for (const { json, answer } of readExamples(section)) {
      const { body } = await sendCommand(home.device(device), JSON.parse(json!));
      expect.soft(body, json).toMatchObject(answer!);
    }
  });

  it('"Requests over HTTP"', async () => {
    await sendExamplesOverHttp('Requests over HTTP', home.device('Shelf strip'));
  });

  it('"Pet fountain"', async () => {
    const fountain = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };

    await sendExamplesOverHttp('Pet fountain', await home.addDevice({ name: 'Fountain', ...fountain }));
  });

  /** Sends examples such as `PUT /settings {"volume":5}`, and compares the answers. */
  async function sendExamplesOverHttp(section: string, { address, record }: SimulatedDevice) {
    for (const { sent, call, json, answer } of readExamples(section)) {
      const [method, path] = call.split(' ');
      const headers = { Authorization: record.accessToken };
      const response = await fetch(`http://${address}:3333${path}`, { method, headers, body: json });
      expect.soft(await response.json(), sent).toMatchObject(answer!);
    }
  }

  // The simulated home has no radio. Instead, both sides send lines of JSON over TCP, which contain the page's texts.
  it('"Over Bluetooth"', async () => {
    const facts = {
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.310',
    };
    const newLamp = await home.unpack({ name: 'New lamp', ...facts });
    const { port, address } = newLamp.setUp.advertisement!;
    const phone = connect(port, address);
    onTestFinished(() => void phone.destroy());
    const lines = createInterface(phone)[Symbol.asyncIterator]();

    for (const { sent, call, json, answer } of readExamples('Over Bluetooth')) {
      const [endpoint, word] = call.split(' ');
      const request = { id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text: json ?? word };
      phone.write(`${JSON.stringify(request)}\n`);
      const reply = JSON.parse((await lines.next()).value);
      expect(reply).toEqual({ id: 1, answer: expect.any(String) });
      if (answer) expect.soft(JSON.parse(reply.answer), sent).toMatchObject(answer);
    }
  });
});

// The tables of these sections have a row for each field, with an example such as "temperature":2700.
it.each([
  ['Lamps', 'Shelf strip'],
  ['Air purifier', 'Air purifier'],
  ['Robot vacuum', 'Robot vacuum'],
])('the section "%s" has only fields that the device accepts', async (section, device) => {
  for (const example of readTableExamples(section)) {
    const fields = JSON.parse(`{${example}}`);
    const { body } = await sendCommand(home.device(device), { type: 'request', action: 'set', ...fields });
    expect.soft(body, example).toMatchObject({ type: 'status', ...fields });
  }
});

it('the cloud answers calls as shown', async () => {
  let app = createCaller(home.cloud);
  for (const { sent, call, json, answer } of readExamples('Calls')) {
    const { status, body } = await app(withIds(call), json && JSON.parse(withIds(json)));

    // Later calls may need what this one has created, so the test ends with the first wrong answer.
    expect(status, `${sent}\n→ ${JSON.stringify(body)}\n`).toBeLessThan(300);
    if (answer) expect(body, sent).toMatchObject(answer);

    // The other calls are sent with the account that was just created, and with the demo account once it is deleted.
    if (['POST /auth/register', 'POST /auth/login'].includes(call))
      app = createCaller(home.cloud, body as typeof app.account);
    if (call === 'DELETE /auth/profile') app = await app.logIn(home.cloud.demoAccount);
  }
});

// In this section, an arrow leads to the event that the user's other phones get from the cloud:
//
//     publishSettings {"customerId":"{account}","timers":[]}
//     → syncSettings {"timers":[]}
it('a phone gets the events that are shown when another phone sends something', async () => {
  const phone = await home.connectPhone();
  const otherPhone = await home.connectPhone();

  for (const { sent, call, json, event, answer } of readExamples('Events')) {
    const content = JSON.parse(withIds(json!));
    if (call.startsWith('POST ')) await home.call(withIds(call), content);
    else phone.socket.emit(call, content);

    await expect.poll(() => otherPhone.received, { message: sent }).toContainEqual([event, answer]);
  }
});

/** Replaces "{account}" by the id of the demo account, and names such as "{Sofa lamp}" by the ids of these devices. */
const withIds = (text: string) =>
  text
    .replaceAll('{account}', home.cloud.storedAccount.smoId)
    .replace(/\{([A-Z][\w ]+)\}/g, (_, name) => home.device(name).record.cloudDeviceId);
