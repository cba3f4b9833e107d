import { randomUUID } from 'node:crypto';
import { findByEmail } from './cloud/accounts/accounts.ts';
import { demoAccount } from './cloud/demoAccount.ts';
import type { DeviceState } from './cloud/deviceLinks.ts';
import type { Home } from './home.ts';

const white = (percentage: number): DeviceState => ({ status: 'on', brightness: { percentage } });
const colored = (percentage: number, red: number, green: number, blue: number): DeviceState => ({
  ...white(percentage),
  color: { red, green, blue },
});

const INITIAL_STATES: Record<string, DeviceState> = {
  'Kitchen lamp': white(60),
  'Sofa lamp': colored(45, 255, 90, 150),
  'Bedside lamp': white(20),
  // This lamp is already set to follow the music, so Music Sync has a visible effect without any setup.
  'Shelf strip': { ...colored(80, 70, 125, 255), external: { mode: 'EXT_UDP' } },
};

const WORKDAYS = [1, 2, 3, 4, 5];

/** Makes a new home look inhabited. */
export async function seedHome(home: Home): Promise<void> {
  for (const [name, state] of Object.entries(INITIAL_STATES)) home.device(name).change(state);

  const morning = { id: 201, name: 'Good morning', dayOfWeek: WORKDAYS, hour: 6, minute: 45 };
  const bedsideLamp = home.device('Bedside lamp');
  const commands = 'C 45 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;';
  await bedsideLamp.command({ type: 'routine', action: 'put', id: `${morning.id}`, scene: '0', commands });
  const task = {
    name: bedsideLamp.name,
    devices: [bedsideLamp.deviceId],
    rooms: [],
    groups: [],
    lampTask: { power: true, brightness: 50, sceneId: 0 },
  };

  const toDeviceService = (deviceName: string, deviceType: string, state: DeviceState) => {
    const { localDeviceId, cloudDeviceId, productId } = home.device(deviceName).record;
    return { entityInfo: [{ localDeviceId, cloudDeviceId, productId }], service: { deviceType, state } };
  };
  const vacuumStarts = toDeviceService('Robot vacuum', 'vacuumrobot', { cleaning: 'on' });
  const fullPower = toDeviceService('Air purifier', 'airpurifier', { status: 'on', run_mode: 0, p_level: 3 });
  const cleanAir = {
    id: randomUUID(),
    name: 'Clean air',
    isEnabled: true,
    triggers: [{ name: 'The vacuum starts', device: vacuumStarts }],
    conditions: [],
    actions: [{ name: 'Purifier at full power', ...fullPower }],
  };

  const { data } = home.cloud;
  data.change((all) => {
    const { settings } = findByEmail(all, demoAccount.email)!;
    settings.routines.push({ ...morning, isEnabled: true, type: 'FIXED_TIME', tasks: [task] });
    settings.automations.push(cleanAir);
  });
  await data.saved();
}
