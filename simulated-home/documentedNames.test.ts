import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { parseScript } from './devices/commandScript.ts';
import { findProduct } from './devices/products.ts';
import { findRoute } from './server/httpRouter.ts';
import { DEVICE_IN_BRACES, devicesPage, readSection, readTableExamples } from './testing/devicesPage.ts';
import { sendCommand } from './testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// The page docs/devices.md names everything that devices and the cloud understand.

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

/** Whether a section has this name between backticks or quotation marks. */
function isMentioned(heading: string, name: string) {
  const section = readSection(heading);
  return section.includes(`\`${name}\``) || section.includes(`"${name}"`);
}

// The tables of these sections have a row for each field, with an example such as "temperature":2700.
describe.each([
  { section: 'Lamps', device: 'Shelf strip' },
  { section: 'Air purifier', device: 'Air purifier' },
  { section: 'Robot vacuum', device: 'Robot vacuum' },
])('the section $section', ({ section, device }) => {
  it('mentions every field of the device', () => {
    const { behaviour, state } = findProduct(home.device(device).productId);

    const fields = Object.keys({ ...behaviour.writableFields, ...state });
    expect(fields.filter((field) => !isMentioned(section, field))).toEqual([]);
  });

  it('has only fields that the device accepts', async () => {
    for (const example of readTableExamples(section)) {
      const fields = JSON.parse(`{${example}}`);
      const { body } = await sendCommand(home.device(device), { type: 'request', action: 'set', ...fields });
      expect.soft(body, example).toMatchObject({ type: 'status', ...fields });
    }
  });
});

// Devices store scripts, which consist of commands: for example, "p 1000;" waits for a second.
it('the section "What devices do by themselves" has only script commands that devices understand', () => {
  const commands = readTableExamples('What devices do by themselves');

  expect(commands.length).toBeGreaterThan(10);
  for (const command of commands) expect.soft(() => parseScript(command), command).not.toThrow();
});

it('the section "Pet fountain" mentions every path of a fountain', () => {
  const { records: paths } = findProduct('@tovra.drinu');

  expect(paths).toContain('settings');
  expect(paths!.filter((path) => !isMentioned('Pet fountain', path))).toEqual([]);
});

describe('of the calls to the cloud, the page mentions', () => {
  /** All calls to the cloud that are on the page, such as "GET /settings". */
  const calls = devicesPage
    .replaceAll(DEVICE_IN_BRACES, 'id')
    .match(/(GET|POST|PUT|DELETE) \/[^\s`"?]+/g)!
    .filter((call) => !call.includes(' /api/v1/')); // sent to devices

  function findRouteOf(call: string) {
    const [method, path] = call.split(' ');
    return findRoute(cloudRoutes, method!, path!)?.route;
  }

  it('all that apps can use', () => {
    const mentionedRoutes = calls.map(findRouteOf);

    const missingRoutes = cloudRoutes.filter(
      (route) => isForApps(route.path) && !mentionedRoutes.includes(route),
    );
    expect(missingRoutes.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
  });

  it('none that the cloud doesn’t have', () => {
    expect(calls.filter((call) => !findRouteOf(call))).toEqual([]);
  });
});

function isForApps(path: string) {
  const otherPaths = [
    '/healthz', // for monitoring
    '/firmware', // for a script, which has its own documentation
    // Pages that open in a browser:
    '/mailbox',
    '/website',
    '/shop',
    '/auth/confirm',
    '/auth/reset',
    '/alexa/consent',
    '/alexa/app',
    '/alexa/redirect',
  ];
  return !otherPaths.some((start) => `${path}/`.startsWith(`${start}/`));
}
