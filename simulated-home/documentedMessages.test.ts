import { afterAll, beforeAll, expect, it } from 'vitest';
import { requireExchanges } from './testing/devicesPage.ts';
import { connectOverBluetooth, sendOverHttp } from './testing/exampleClients.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on docs/devices.md, which shows messages to devices, and fields that the answers have:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

/** Sends each message of a section, and expects the answer that the section shows. */
async function expectDocumentedAnswers(section: string, send: (message: string) => Promise<unknown>) {
  for (const { sent, answer } of requireExchanges(section))
    expect.soft(await send(sent), `docs/devices.md: ${sent}`).toMatchObject(answer!);
}

it.each(['Messages', 'What devices do by themselves'])(
  'a lamp answers as the section "%s" shows',
  async (section) => {
    await expectDocumentedAnswers(section, (message) => sendFromHome('Sofa lamp', message));
  },
);

it('a vacuum answers as documented', async () => {
  await expectDocumentedAnswers('Robot vacuum', (message) => sendFromHome('Robot vacuum', message));
});

it('an LED strip answers requests over HTTP as documented', async () => {
  const strip = home.device('Shelf strip');

  await expectDocumentedAnswers('Requests over HTTP', (request) => sendOverHttp(strip, request));
});

it('a pet fountain answers as documented', async () => {
  const fountain = await home.addDevice({
    name: 'Fountain',
    productId: '@tovra.drinu',
    hardwareRevision: '3',
    firmwareVersion: 'V1.0.0.1',
  });

  await expectDocumentedAnswers('Pet fountain', (request) => sendOverHttp(fountain, request));
});

it('a new lamp answers over Bluetooth as documented', async () => {
  // The documented answer has this product and these versions.
  const lamp = await home.unpack({
    name: 'New lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  });
  const connection = connectOverBluetooth(lamp);

  for (const { sent, answer } of requireExchanges('Over Bluetooth')) {
    const reply = await connection.send(sent);
    // One message has no documented answer.
    if (answer) expect.soft(JSON.parse(reply), `docs/devices.md: ${sent}`).toMatchObject(answer);
  }
  connection.close();
});

/** Sends a message to a device, like a phone at home. Resolves to the answer. */
function sendFromHome(device: string, message: string) {
  return home.device(device).receive(JSON.parse(message), 'rest');
}
