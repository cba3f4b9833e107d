import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { readSection, requireTableExamples } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on docs/devices.md. Its tables have an example for most fields of a device. The text around a table
// mentions the others.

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
  it(`has only examples that the ${device} accepts`, async () => {
    for (const example of requireTableExamples(section)) {
      // such as "temperature":2700
      const fields = JSON.parse(`{${example}}`);
      const message = { type: 'request', action: 'set', ...fields };

      const answer = await home.device(device).receive(message, 'rest');

      expect.soft(answer, example).toMatchObject({ type: 'status', ...fields });
    }
  });

  it(`mentions every field of the ${device}`, () => {
    const { behaviour, state } = findProduct(home.device(device).productId);
    const fieldsThatAppsCanChange = Object.keys(behaviour.writableFields);
    const fieldsThatDeviceReports = Object.keys(state);

    for (const field of [...fieldsThatAppsCanChange, ...fieldsThatDeviceReports])
      expectMentioned(section, field);
  });
});

it('the section "Pet fountain" mentions every path of a fountain', () => {
  const paths = listPaths('@tovra.drinu');

  expect(paths).not.toEqual([]);
  for (const path of paths) expectMentioned('Pet fountain', path);
});

// Scripts are short programs that a device stores, and runs without the app.
it('devices understand every documented word for scripts, such as "gbr 127 500;"', () => {
  const words = requireTableExamples('What devices do by themselves');

  expect(words.length).toBeGreaterThan(10);
  for (const word of words) expect.soft(() => parseScript(word), word).not.toThrow();
});

/** Returns the paths of a product, such as "settings". A device stores a record for each path. */
function listPaths(productId: string) {
  return findProduct(productId).records!;
}

/** Expects this field or path in a section, between backticks or quotation marks. */
function expectMentioned(section: string, name: string) {
  const text = readSection(section);
  const isMentioned = text.includes(`\`${name}\``) || text.includes(`"${name}"`);
  expect.soft(isMentioned, name).toBe(true);
}
