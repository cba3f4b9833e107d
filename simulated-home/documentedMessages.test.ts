import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { PROOF_OF_POSSESSION } from './devices/setUp/bluetoothPeer.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { readExchanges, readSection, readTableExamples, splitCall } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

/** Checks what docs/devices.md says about the messages of devices. */

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

it.each([
  ['Messages', { deviceName: 'Sofa lamp' }],
  ['Robot vacuum', { deviceName: 'Robot vacuum' }],
  ['What devices do by themselves', { deviceName: 'Sofa lamp' }],
])('the messages in the section "%s" get the answers that it shows', async (heading, { deviceName }) => {
  const device = home.device(deviceName);

  for (const { sent, answer } of readExchanges(heading))
    expect(await device.receive(JSON.parse(sent), 'rest'), sent).toMatchObject(answer as object);
});

describe.each([
  ['Lamps', { deviceName: 'Shelf strip' }],
  ['Air purifier', { deviceName: 'Air purifier' }],
  ['Robot vacuum', { deviceName: 'Robot vacuum' }],
])('the section "%s"', (heading, { deviceName }) => {
  it('has a table with examples that the device accepts', async () => {
    for (const example of readTableExamples(heading)) {
      const fields = JSON.parse(`{${example}}`);
      const answer = await home
        .device(deviceName)
        .receive({ type: 'request', action: 'set', ...fields }, 'rest');
      expect(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it('mentions every field of the device', () => {
    const { behaviour, state } = findProduct(home.device(deviceName).productId);

    for (const field of Object.keys({ ...behaviour.writableFields, ...state }))
      expect(readSection(heading)).toMatch(new RegExp(`[\`"]${field}[\`"]`));
  });
});

it('the script commands in the table are understood by devices', () => {
  const commands = readTableExamples('What devices do by themselves');

  expect(commands.length).toBeGreaterThan(10);
  for (const command of commands) expect(() => parseScript(command)).not.toThrow();
});

describe('the requests over HTTP', () => {
  it('are answered by an LED strip as shown', async () => {
    await expectAnswersOverHttp('Requests over HTTP', home.device('Shelf strip'));
  });

  it('are answered by a pet fountain as shown', async () => {
    await expectAnswersOverHttp('Pet fountain', await addFountain('Fountain'));
  });

  it('include all paths of a pet fountain', async () => {
    const { records = [] } = findProduct('@tovra.drinu');

    expect(records).not.toEqual([]);
    for (const path of records) expect(readSection('Pet fountain')).toContain(`\`${path}\``);
  });
});

it('a new lamp answers over Bluetooth as shown', async () => {
  const lamp = await home.unpack({
    name: 'New lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  });
  const { port, address } = lamp.setUp.advertisement!;
  const socket = connect(port, address);
  const lines = createInterface(socket)[Symbol.asyncIterator]();

  for (const { sent, answer } of readExchanges('Over Bluetooth')) {
    const [, endpoint, text] = /^(\S+) (.*)$/.exec(sent)!;
    socket.write(`${JSON.stringify({ id: 1, proof: PROOF_OF_POSSESSION, ask: 'data', endpoint, text })}\n`);
    const reply = JSON.parse((await lines.next()).value);
    expect(reply).toEqual({ id: 1, answer: expect.any(String) });
    if (answer) expect(JSON.parse(reply.answer)).toMatchObject(answer);
  }
  socket.destroy();
});

const addFountain = (name: string) =>
  home.addDevice({ name, productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' });

/** Sends the requests in a section to a device, and compares its answers. */
async function expectAnswersOverHttp(heading: string, { address, record }: SimulatedDevice) {
  for (const { sent, answer } of readExchanges(heading)) {
    const { call, body } = splitCall(sent);
    const [method, path] = call.split(' ');
    const response = await fetch(`http://${address}:3333${path}`, {
      method,
      headers: { Authorization: record.accessToken },
      body: JSON.stringify(body),
    });
    expect(await response.json(), sent).toMatchObject(answer as object);
  }
}
