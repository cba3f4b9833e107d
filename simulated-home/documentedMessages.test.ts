import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { readExchanges, readSection, readTableExamples } from './testing/devicesPage.ts';
import { connectOverBluetooth, sendOverHttp } from './testing/exampleClients.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on docs/devices.md. It shows messages to devices, each with fields that the answer has:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}
//
// These tests send each message to a simulated device, and compare the answer. `expect.soft` lets a test go on after a wrong
// answer, so that a failure lists every wrong example. The tests also fail if a section has no examples, because
// `readExchanges` and `readTableExamples` then throw.

/** Scripts are short programs that a device stores, and runs without the app. */
const SECTION_ABOUT_SCRIPTS = 'What devices do by themselves';

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

describe('devices answer messages as documented', () => {
  it.each([
    { section: 'Messages', device: 'Sofa lamp' },
    { section: 'Robot vacuum', device: 'Robot vacuum' },
    { section: SECTION_ABOUT_SCRIPTS, device: 'Sofa lamp' },
  ])('in the section "$section"', async ({ section, device }) => {
    for (const { sent, answer } of readExchanges(section))
      expect.soft(await sendMessage(device, JSON.parse(sent)), sent).toMatchObject(answer!);
  });

  it('in the section "Requests over HTTP"', async () => {
    const strip = home.device('Shelf strip');

    for (const { sent, answer } of readExchanges('Requests over HTTP'))
      expect.soft(await sendOverHttp(strip, sent), sent).toMatchObject(answer!);
  });

  it('in the section "Pet fountain"', async () => {
    const fountain = await home.addDevice({
      name: 'Fountain',
      productId: '@tovra.drinu',
      hardwareRevision: '3',
      firmwareVersion: 'V1.0.0.1',
    });

    for (const { sent, answer } of readExchanges('Pet fountain'))
      expect.soft(await sendOverHttp(fountain, sent), sent).toMatchObject(answer!);
  });

  it('in the section "Over Bluetooth"', async () => {
    // In the documented answer, the lamp introduces itself with this product and these versions.
    const lamp = await home.unpack({
      name: 'New lamp',
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.310',
    });
    const connection = connectOverBluetooth(lamp);

    for (const { sent, answer } of readExchanges('Over Bluetooth')) {
      const reply = await connection.send(sent);
      // The message with the access token has no documented answer, because apps ignore what the lamp answers to it.
      if (answer) expect.soft(JSON.parse(reply), sent).toMatchObject(answer);
    }
    connection.close();
  });
});

// These sections have a table of fields, each with an example such as `"temperature":2700`. The text around it mentions others.
describe.each([
  { section: 'Lamps', device: 'Shelf strip' },
  { section: 'Air purifier', device: 'Air purifier' },
  { section: 'Robot vacuum', device: 'Robot vacuum' },
])('the section "$section"', ({ section, device }) => {
  it(`has a table of examples, which the ${device} accepts`, async () => {
    for (const example of readTableExamples(section)) {
      const fields = JSON.parse(`{${example}}`);
      const answer = await sendMessage(device, { type: 'request', action: 'set', ...fields });
      expect.soft(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it(`mentions every field of the ${device}, in the table or the text`, () => {
    const { behaviour, state } = findProduct(home.device(device).productId);
    const fieldsThatAppsCanChange = Object.keys(behaviour.writableFields);
    const fieldsThatDeviceReports = Object.keys(state);

    const fields = [...fieldsThatAppsCanChange, ...fieldsThatDeviceReports];
    expect(fields.filter((field) => !mentions(section, field))).toEqual([]);
  });
});

it('the section "Pet fountain" mentions every path that a fountain has', () => {
  const paths = findProduct('@tovra.drinu').records ?? []; // a fountain has a path for each of its records

  expect(paths).not.toEqual([]);
  expect(paths.filter((path) => !mentions('Pet fountain', path))).toEqual([]);
});

it('devices understand every documented word for scripts, such as "gbr 127 500;"', () => {
  const words = readTableExamples(SECTION_ABOUT_SCRIPTS);

  expect(words.length).toBeGreaterThan(10);
  for (const word of words) expect.soft(() => parseScript(word), word).not.toThrow();
});

/** Sends a message to a device, and resolves to the answer. */
function sendMessage(device: string, message: { type: string }) {
  const OVER_HTTP = 'rest'; // like messages from a phone at home
  return home.device(device).receive(message, OVER_HTTP);
}

/** Whether a section contains this field or path between backticks or quotation marks. */
const mentions = (section: string, name: string) =>
  [`\`${name}\``, `"${name}"`].some((quoted) => readSection(section).includes(quoted));
