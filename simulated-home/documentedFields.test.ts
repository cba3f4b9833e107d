import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { findProduct } from './devices/products.ts';
import { findUnmentioned, requireTableExamples } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// The page docs/devices.md lists the fields of each device, with examples for requests. One of a lamp's examples is
// "temperature":2700.

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

describe.each([
  { section: 'Lamps', device: 'Shelf strip' },
  { section: 'Air purifier', device: 'Air purifier' },
  { section: 'Robot vacuum', device: 'Robot vacuum' },
])('the section "$section"', ({ section, device }) => {
  it('has only examples that the device accepts', async () => {
    for (const example of requireTableExamples(section)) {
      const fields = JSON.parse(`{${example}}`);

      const answer = await sendRequest(device, fields);

      expect.soft(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it('mentions every field that the device has', () => {
    expect(findUnmentioned(section, listFields(device))).toEqual([]);
  });
});

it('the section "Pet fountain" mentions every address of a fountain, such as "settings"', () => {
  const { records: addresses } = findProduct('@tovra.drinu'); // the fountain

  expect(findUnmentioned('Pet fountain', addresses!)).toEqual([]);
});

/** Sends a request that sets these fields, like a phone at home. Resolves to the device's answer. */
function sendRequest(device: string, fields: object) {
  return home.device(device).receive({ type: 'request', action: 'set', ...fields }, 'rest');
}

/** Returns all fields that apps can change, or that the device reports. */
function listFields(device: string) {
  const { behaviour, state } = findProduct(home.device(device).productId);
  return [...Object.keys(behaviour.writableFields), ...Object.keys(state)];
}
