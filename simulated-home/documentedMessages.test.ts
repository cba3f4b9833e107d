import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { readExchanges, readSection, readTableExamples } from './testing/devicesPage.ts';
import { connectOverBluetooth, sendOverHttp } from './testing/exampleClients.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on the examples in docs/devices.md. Each is sent to a simulated device; a failure shows the wrong example.

const SECTION_ABOUT_SCRIPTS = 'What devices do by themselves';

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

/*
 * An example of a message, and of fields that the answer must have:
 *
 *     {"type":"request","brightness":{"percentage":40}}
 *     → {"type":"status","brightness":{"percentage":40}}
 */
describe('devices answer messages as documented', () => {
  it.each([
    { section: 'Messages', device: 'Sofa lamp' },
    { section: 'Robot vacuum', device: 'Robot vacuum' },
    { section: SECTION_ABOUT_SCRIPTS, device: 'Sofa lamp' },
  ])('in the section "$section"', async ({ section, device }) => {
    await expectDocumentedAnswers(section, (message) => sendMessage(device, JSON.parse(message)));
  });

  it('in the section "Requests over HTTP"', async () => {
    const strip = home.device('Shelf strip');

    await expectDocumentedAnswers('Requests over HTTP', (request) => sendOverHttp(strip, request));
  });

  it('in the section "Pet fountain"', async () => {
    const fountain = await home.addDevice({
      name: 'Fountain',
      productId: '@tovra.drinu',
      hardwareRevision: '3',
      firmwareVersion: 'V1.0.0.1',
    });

    await expectDocumentedAnswers('Pet fountain', (request) => sendOverHttp(fountain, request));
  });

  it('in the section "Over Bluetooth"', async () => {
    const lamp = await home.unpack({
      name: 'New lamp',
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.310',
    });
    const connection = connectOverBluetooth(lamp);

    for (const { sent, answer } of readExchanges('Over Bluetooth')) {
      const reply = await connection.send(sent);
      // No answer to the access data is documented, because apps ignore it.
      if (answer) expect(JSON.parse(reply), sent).toMatchObject(answer);
    }
    connection.close();
  });
});

// The tables list the fields of a device, each with an example such as `"temperature":2700`.
describe.each([
  { section: 'Lamps', device: 'Shelf strip' },
  { section: 'Air purifier', device: 'Air purifier' },
  { section: 'Robot vacuum', device: 'Robot vacuum' },
])('the documented fields in the section "$section"', ({ section, device }) => {
  it(`are accepted by the ${device}`, async () => {
    for (const example of readTableExamples(section)) {
      const fields = JSON.parse(`{${example}}`);
      const answer = await sendMessage(device, { type: 'request', action: 'set', ...fields });
      expect(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it(`include every field of the ${device}`, () => {
    const { behaviour, state } = findProduct(home.device(device).productId);

    const fields = Object.keys({ ...behaviour.writableFields, ...state });

    expect(fields.filter((field) => !mentions(section, field))).toEqual([]);
  });
});

it('the documented paths of a pet fountain are complete', () => {
  const { records: paths = [] } = findProduct('@tovra.drinu');

  expect(paths).not.toEqual([]);
  expect(paths.filter((path) => !mentions('Pet fountain', path))).toEqual([]);
});

it('devices understand every documented word for scripts, such as "gbr 127 500;"', () => {
  const words = readTableExamples(SECTION_ABOUT_SCRIPTS);

  expect(words.length).toBeGreaterThan(10);
  for (const word of words) expect(() => parseScript(word)).not.toThrow();
});

/** Sends each message in a section, in its order: some messages need what an earlier one has stored. */
async function expectDocumentedAnswers(section: string, send: (message: string) => Promise<unknown>) {
  for (const { sent, answer } of readExchanges(section))
    expect(await send(sent), sent).toMatchObject(answer as object);
}

/** Sends a message to a device as a phone at home does. Resolves to the answer. */
const sendMessage = (device: string, message: { type: string }) =>
  home.device(device).receive(message, 'rest');

/** Whether a section contains this field or path between backticks or quotation marks. */
const mentions = (section: string, name: string) =>
  [`\`${name}\``, `"${name}"`].some((quoted) => readSection(section).includes(quoted));
