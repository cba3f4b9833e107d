import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { HomeClock } from './clock.ts';
import { adoptDevice } from './cloud/demoAccount.ts';
import { watchTriggers } from './cloud/services/automationTriggers.ts';
import { startCloud } from './cloud/startCloud.ts';
import { startControl } from './control.ts';
import { DataFile } from './dataFile.ts';
import { CallBackLink } from './devices/callBackLink.ts';
import { createMemory, type DeviceMemory } from './devices/deviceMemory.ts';
import { MdnsResponder } from './devices/mdnsResponder.ts';
import { canFollowMusic, MusicListener } from './devices/musicListener.ts';
import { RestLink } from './devices/restLink.ts';
import { SimulatedDevice } from './devices/simulatedDevice.ts';
import type { Home } from './home.ts';
import { createHousehold, createRecord, missingDevices, type NewDevice } from './household.ts';
import type { DeviceRecord } from './householdRecords.ts';
import { WifiNetworks } from './wireless/wifiNetworks.ts';

export interface HomeOptions {
  /** The folder for the home's data. */
  folder: string;
  /**
   * The cloud's "host:port". With port 0, the system chooses a port. Keep 127.0.0.1 as the host if the home runs in a
   * virtual Linux such as WSL, because browsers outside can't reach any other address.
   */
  cloudAddress?: string;
  /** The "host:port" of the server that controls the home (`control.ts`). */
  controlAddress?: string;
  /** The first three numbers of the devices' addresses. */
  deviceSubnet?: string;
  /** The home's time zone in POSIX form. The default is the machine's own. */
  timezone?: string;
  /** The name of `timezone`, such as "Europe/Berlin". Without it, the app doesn't know the home's time zone abroad. */
  timeZoneName?: string;
  /** Whether air, filters and batteries only change when the home's clock is advanced. */
  ticksOnlyWhenAdvanced?: boolean;
  log?: (line: string) => void;
}

/** Starts a complete home on loopback, with a cloud and the devices of the demo household. */
export async function startHome({
  folder,
  cloudAddress = '127.0.0.1:4590',
  controlAddress = '127.0.30.1:3099',
  deviceSubnet = '127.0.20',
  timezone,
  timeZoneName,
  ticksOnlyWhenAdvanced,
  log = () => {},
}: HomeOptions): Promise<Home> {
  const timeZone = timezone ? { timezone, timeZoneName } : undefined;
  const household = new DataFile(join(folder, 'household.json'), () =>
    createHousehold(deviceSubnet, timeZone),
  );
  const memories = new DataFile<Record<string, DeviceMemory>>(join(folder, 'devices.json'), () => ({}));
  await household.saved();

  const cleanUps: (() => unknown)[] = [];
  const close = async () => {
    for (const cleanUp of cleanUps.splice(0).reverse()) await cleanUp();
  };
  try {
    const clock = new HomeClock({ ticksOnlyWhenAdvanced });
    cleanUps.push(() => clock.stop());
    cleanUps.push(() => memories.saved());
    const cloud = await startCloud({
      folder,
      ...parseAddress(cloudAddress),
      household: household.value,
      now: () => clock.now(),
      log: (line) => log(`Cloud: ${line}`),
    });
    cleanUps.push(() => cloud.close());
    watchTriggers(cloud, clock);
    // A phone in a separate process needs this certificate (`--trust`) to load files from the cloud.
    await writeFile(join(folder, 'cloud.pem'), cloud.certificate);
    const announcer = new MdnsResponder();
    cleanUps.push(() => announcer.close());

    const wifiNetworks = new WifiNetworks();
    const devices: SimulatedDevice[] = [];
    const logFailedSave = (what: string) => (error: Error) =>
      log(`${what} could not be saved: ${error.message}`);
    const createDevice = (record: DeviceRecord): SimulatedDevice => {
      const id = record.localDeviceId;
      const device = new SimulatedDevice({
        record,
        address: `${deviceSubnet}.${devices.length + 1}`,
        clock,
        memory: memories.value[id],
        wifiNetworks,
        cloudLinks: cloud.devices,
        cloudCertificate: cloud.certificate,
        log,
        onMemoryChange(memory) {
          memories.change((all) => {
            all[id] = memory;
          });
          memories.saved().catch(logFailedSave("The devices' memory"));
        },
        onRecordChange() {
          household.change(() => {});
          household.saved().catch(logFailedSave("A device's record"));
        },
      });
      const isNewer = device.hardwareRevision >= 2;
      device.links.push(isNewer ? new RestLink(device, announcer) : new CallBackLink(device));
      if (canFollowMusic(device)) device.links.push(new MusicListener(device, log));
      devices.push(device);
      cloud.devices.add(device);
      cleanUps.push(() => device.close());
      return device;
    };
    household.value.devices.forEach(createDevice);
    const addRecord = async (record: DeviceRecord): Promise<SimulatedDevice> => {
      household.change(({ devices: records }) => records.push(record));
      await household.saved();
      return createDevice(record);
    };

    /** A device's id is derived from its name, so two devices with the same name would share their memory. */
    const createNewRecord = (device: NewDevice): DeviceRecord => {
      const record = createRecord(deviceSubnet, device, timeZone);
      if (devices.some(({ deviceId }) => deviceId === record.localDeviceId))
        throw new Error(`There is already a device "${device.name}"`);
      return record;
    };

    const home: Home = {
      household: household.value,
      cloud,
      devices,
      clock,
      wifiNetworks,
      controlUrl: `http://${controlAddress}`,
      device(nameOrId) {
        const found = devices.find(({ name, deviceId }) => name === nameOrId || deviceId === nameOrId);
        if (!found)
          throw new Error(`No device "${nameOrId}". Devices: ${devices.map(({ name }) => name).join(', ')}`);
        return found;
      },
      async addDevice(newDevice) {
        const device = await addRecord(createNewRecord(newDevice));
        adoptDevice(cloud, device.record);
        await cloud.data.saved();
        await device.plugIn();
        return device;
      },
      async unpack({ level, ...newDevice }) {
        const record = { ...createNewRecord(newDevice), onboardingComplete: false };
        memories.change((all) => {
          all[record.localDeviceId] = { ...createMemory(record), level };
        });
        await memories.saved();
        const device = await addRecord(record);
        await device.plugIn();
        return device;
      },
      close,
    };
    const control = await startControl(home, { folder, ...parseAddress(controlAddress) });
    cleanUps.push(() => control.close());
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
    throw new Error(`"${address}" is not an address of the form 127.0.0.1:4590`);
  return { host, port: Number(port) };
}
