import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Air } from './air/air.ts';
import { HomeClock } from './clock.ts';
import { adoptDevice } from './cloud/demoAccount.ts';
import { watchTriggers } from './cloud/services/automationTriggers.ts';
import { startCloud } from './cloud/startCloud.ts';
import { startControl } from './control.ts';
import { DataFile } from './dataFile.ts';
import { CallBackLink } from './devices/callBackLink.ts';
import { createMemory, type DeviceMemory } from './devices/deviceMemory.ts';
import { canFollowMusic, MusicListener } from './devices/musicListener.ts';
import { RestLink } from './devices/restLink.ts';
import { ServiceAnnouncer } from './devices/serviceAnnouncer.ts';
import { SimulatedDevice } from './devices/simulatedDevice.ts';
import type { Home } from './home.ts';
import { createHousehold, createRecord, missingDevices } from './household.ts';
import type { DeviceRecord } from './householdRecords.ts';
import { readMachineTimezone } from './timezone.ts';

export interface HomeOptions {
  /** Where the home keeps what it must remember. */
  folder: string;
  /**
   * "host:port" of the cloud's interface; port 0 lets the system choose. Browsers ask it, too, and those outside a
   * virtual Linux, such as WSL, reach nothing in there but 127.0.0.1.
   */
  cloudAddress?: string;
  /** "host:port" of the address by which the home is steered. */
  controlAddress?: string;
  /** The first three numbers of the devices' addresses. */
  deviceSubnet?: string;
  /** How the clocks go there, in POSIX form; else as on this machine. */
  timezone?: string;
  /** Air, filters and batteries change only when the home's time is moved on. */
  standsStill?: boolean;
  /** Hears what happens in the home, a line at a time. */
  log?: (line: string) => void;
}

/** Starts a whole home on loopback: a cloud and the devices of the demo household. */
export async function startHome({
  folder,
  cloudAddress = '127.0.0.1:4590',
  controlAddress = '127.0.30.1:3099',
  deviceSubnet = '127.0.20',
  timezone,
  standsStill,
  log = () => {},
}: HomeOptions): Promise<Home> {
  const household = new DataFile(join(folder, 'household.json'), () =>
    createHousehold(deviceSubnet, timezone),
  );
  const memories = new DataFile<Record<string, DeviceMemory>>(join(folder, 'devices.json'), () => ({}));
  // One that was stored before devices knew of time zones.
  for (const record of household.value.devices) record.timezone ??= readMachineTimezone();
  await household.saved();

  const closing: (() => unknown)[] = [];
  const close = async () => {
    for (const end of closing.splice(0).reverse()) await end();
  };
  try {
    const clock = new HomeClock({ standsStill });
    closing.push(() => clock.stop());
    closing.push(() => memories.saved());
    const cloud = await startCloud({
      folder,
      ...parseAddress(cloudAddress),
      household: household.value,
      now: () => clock.now(),
      log: (line) => log(`Cloud: ${line}`),
    });
    closing.push(() => cloud.close());
    watchTriggers(cloud, clock);
    // For a phone that is started by itself.
    await writeFile(join(folder, 'cloud.pem'), cloud.certificate);
    const announcer = new ServiceAnnouncer();
    closing.push(() => announcer.close());

    const air = new Air();
    const devices: SimulatedDevice[] = [];
    const report = (what: string) => (error: Error) => log(`${what} not saved: ${error.message}`);
    const place = (record: DeviceRecord): SimulatedDevice => {
      const id = record.localDeviceId;
      const device = new SimulatedDevice({
        record,
        address: `${deviceSubnet}.${devices.length + 1}`,
        clock,
        memory: memories.value[id],
        air,
        cloudLinks: cloud.devices,
        cloudCertificate: cloud.certificate,
        log,
        onRemember(memory) {
          memories.change((all) => {
            all[id] = memory;
          });
          memories.saved().catch(report("The devices' memory was"));
        },
        onRecordChange() {
          household.change(() => {});
          household.saved().catch(report('What a device was told was'));
        },
      });
      const isNewer = device.hardwareRevision >= 2;
      device.links.push(isNewer ? new RestLink(device, announcer) : new CallBackLink(device));
      if (canFollowMusic(device)) device.links.push(new MusicListener(device, log));
      devices.push(device);
      cloud.devices.add(device);
      closing.push(() => device.close());
      return device;
    };
    household.value.devices.forEach(place);
    const bringIn = async (record: DeviceRecord): Promise<SimulatedDevice> => {
      household.change(({ devices: records }) => records.push(record));
      await household.saved();
      return place(record);
    };

    const home: Home = {
      household: household.value,
      cloud,
      devices,
      clock,
      air,
      controlUrl: `http://${controlAddress}`,
      device(nameOrId) {
        const found = devices.find(({ name, deviceId }) => name === nameOrId || deviceId === nameOrId);
        if (!found)
          throw new Error(
            `No device "${nameOrId}". There are: ${devices.map(({ name }) => name).join(', ')}`,
          );
        return found;
      },
      async addDevice(newDevice) {
        const device = await bringIn(createRecord(deviceSubnet, newDevice, timezone));
        adoptDevice(cloud, device.record);
        await cloud.data.saved();
        await device.plugIn();
        return device;
      },
      async unpack({ level, ...newDevice }) {
        const record = { ...createRecord(deviceSubnet, newDevice, timezone), onboardingComplete: false };
        memories.change((all) => {
          all[record.localDeviceId] = { ...createMemory(record), level };
        });
        await memories.saved();
        const device = await bringIn(record);
        await device.plugIn();
        return device;
      },
      close,
    };
    const control = await startControl(home, { folder, ...parseAddress(controlAddress) });
    closing.push(() => control.close());
    for (const device of devices) await device.plugIn();
    for (const device of missingDevices(household.value)) await home.addDevice(device);
    return { ...home, controlUrl: control.url };
  } catch (error) {
    await close();
    throw error;
  }
}

function parseAddress(address: string): { host: string; port: number } {
  const [host = '', port = ''] = address.split(':');
  if (host === '' || !/^\d+$/.test(port))
    throw new Error(`"${address}" is not an address like 127.0.0.1:4590`);
  return { host, port: Number(port) };
}
