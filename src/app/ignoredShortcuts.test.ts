import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import {
  getChanges,
  type ShortcutAction,
  startAppWithVoiceService,
} from './testing/startAppWithVoiceService';

// A shortcut sets a property of a device (`msgKey`) to a value. The app ignores unknown and repeated shortcuts.

const UNKNOWN_VALUE = 77;

let home: TestHome;
let phone: Awaited<ReturnType<typeof startAppWithVoiceService>>;

beforeAll(async () => {
  home = await startTestHome();
  phone = await startAppWithVoiceService(home);
});
afterAll(async () => {
  await phone.app.close();
  await home.close();
});

async function findDevice(name: string): Promise<SimulatedDevice> {
  const device = home.device(name);
  await phone.app.untilRoute(device, 'local');
  device.journal.clear();
  return device;
}

it('a shortcut that the phone reports twice changes the lamp only once', async () => {
  const lamp = await findDevice('Bedside lamp');
  const green = { red: 0, green: 255, blue: 0 };
  const brightness = 40;
  const shortcut = await phone.createShortcut(lamp, { msgKey: 'color', value: green, option: brightness });
  await lamp.unplug(); // so the app has to keep the change until the lamp is back
  await phone.app.untilRoute(lamp, 'offline');

  phone.speak(shortcut);
  phone.speak(shortcut);
  await lamp.plugIn();

  await vi.waitFor(() => expect(getChanges(lamp)).toHaveLength(1));
  await phone.untilAnswered(lamp); // by now, a second change would have arrived as well
  expect(getChanges(lamp)).toEqual([{ status: 'on', brightness: { percentage: brightness }, color: green }]);
});

// After each shortcut to ignore, a valid one follows. Only the change of the valid one may arrive.
describe('the air purifier', () => {
  const FAN_LEVEL = 2;
  const SWITCH_OFF: ShortcutAction = { msgKey: 'status', value: 'off' };
  let purifier: SimulatedDevice;
  beforeEach(async () => {
    purifier = await findDevice('Air purifier');
  });

  it.each<ShortcutAction>([
    { msgKey: 'status', value: UNKNOWN_VALUE },
    { msgKey: 'run_mode', value: UNKNOWN_VALUE, option: FAN_LEVEL },
  ])('ignores an unknown value of "$msgKey"', async (unknown) => {
    phone.speak(await phone.createShortcut(purifier, unknown));
    phone.speak(await phone.createShortcut(purifier, SWITCH_OFF));

    await vi.waitFor(() => expect(getChanges(purifier)).toEqual([{ status: 'off' }]));
  });

  it('ignores a shortcut for an unknown device', async () => {
    const shortcut = await phone.createShortcut(purifier, {
      msgKey: 'run_mode',
      value: 0,
      option: FAN_LEVEL,
    });
    phone.speak({ ...shortcut, id: 'constructor' }); // a name that every object has in JavaScript
    phone.speak(await phone.createShortcut(purifier, SWITCH_OFF));

    await vi.waitFor(() => expect(getChanges(purifier)).toEqual([{ status: 'off' }]));
  });
});

it.each(['suction', 'workingmode'] as const)(
  'the vacuum ignores an unknown value of "%s"',
  async (msgKey) => {
    const vacuum = await findDevice('Robot vacuum');
    const DRIVE_TO_DOCK = 9;

    phone.speak(await phone.createShortcut(vacuum, { msgKey, value: UNKNOWN_VALUE }));
    phone.speak(await phone.createShortcut(vacuum, { msgKey: 'workingmode', value: DRIVE_TO_DOCK }));

    await vi.waitFor(() => expect(getChanges(vacuum)).toEqual([{ workingmode: DRIVE_TO_DOCK }]));
  },
);
