import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { connectAtHome, connectOverBluetooth, connectOverHttp } from './testing/exampleClients.ts';
import { findWrongExamples } from './testing/findWrongExamples.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// The page docs/devices.md shows developers what devices answer. For example, a lamp confirms its new brightness:
//
//     {"type":"request","brightness":{"percentage":40}}
//     → {"type":"status","brightness":{"percentage":40}}
//
// Each test sends all messages in one section of the page to a simulated device, and compares the answers with those on
// the page. It fails if an answer differs, or if the section has no examples.

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

describe('the page shows what is really answered', () => {
  it('by a lamp', async () => {
    const lamp = connectAtHome(home.device('Sofa lamp'));

    expect(await findWrongExamples('Messages', lamp)).toEqual([]);
  });

  it('by a lamp that stores routines', async () => {
    const lamp = connectAtHome(home.device('Sofa lamp'));

    expect(await findWrongExamples('What devices do by themselves', lamp)).toEqual([]);
  });

  it('by a vacuum', async () => {
    const vacuum = connectAtHome(home.device('Robot vacuum'));

    expect(await findWrongExamples('Robot vacuum', vacuum)).toEqual([]);
  });

  it('by an LED strip over HTTP', async () => {
    const strip = connectOverHttp(home.device('Shelf strip'));

    expect(await findWrongExamples('Requests over HTTP', strip)).toEqual([]);
  });

  it('by a pet fountain', async () => {
    const fountain = connectOverHttp(await addFountain());

    expect(await findWrongExamples('Pet fountain', fountain)).toEqual([]);
  });

  it('by a new lamp over Bluetooth', async () => {
    const lamp = connectOverBluetooth(await unpackLamp());
    const options = { mayOmitAnswers: true }; // the page shows no answer to the message with the keys

    expect(await findWrongExamples('Over Bluetooth', lamp, options)).toEqual([]);
    lamp.close();
  });
});

function addFountain() {
  const fountain = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  return home.addDevice({ name: 'Fountain', ...fountain });
}

function unpackLamp() {
  const lamp = {
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  };
  return home.unpack({ name: 'New lamp', ...lamp });
}
