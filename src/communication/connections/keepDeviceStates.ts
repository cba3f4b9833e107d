import { appAsyncStorage } from '#/core/appStorage';
import { isStartingAfresh } from '#/core/failedRuns';
import { isRecord } from '#/core/isRecord';
import { logS, warnS } from '#/core/logging/log';
import { mapEntries } from '#/core/mapEntries';
import { writeText } from '#/core/store/writeText';
import { sleep } from '#/core/time';
import type { DeviceState } from '../messages/deviceState';
import { useDeviceStateStore } from './deviceStateStore';
import { readDeviceState } from './readDeviceState';

type DeviceStates = Record<string, DeviceState>;

const STORAGE_KEY = 'device-state-storage';
const RETRY_MS = 1000;

/** Brings the states of the last run back and stores every change from then on. */
export async function keepDeviceStates(): Promise<void> {
  const [kept, isAfresh] = await Promise.all([readStored(), isStartingAfresh()]);
  const stored = isAfresh ? {} : kept;
  // Devices may have reported meanwhile, and know better.
  useDeviceStateStore.setState(({ deviceState }) => ({ deviceState: underlay(stored, deviceState) }));
  useDeviceStateStore.subscribe(({ deviceState }, before) => {
    if (deviceState !== before.deviceState) void store();
  });
  await store();
}

function underlay(stored: DeviceStates, fresh: DeviceStates): DeviceStates {
  const merged = { ...stored, ...fresh };
  for (const id of Object.keys(fresh)) merged[id] = { ...stored[id], ...fresh[id] };
  return merged;
}

/** Going on without an answer would store an almost empty map over the old one. */
async function readStored(): Promise<DeviceStates> {
  for (;;) {
    try {
      return parse(await appAsyncStorage.getItem(STORAGE_KEY));
    } catch (error) {
      logS('keepDeviceStates', error);
      await sleep(RETRY_MS);
    }
  }
}

function parse(text: string | null): DeviceStates {
  if (!text) return {};
  try {
    const states: Record<string, unknown> = JSON.parse(text).deviceState ?? {};
    return mapEntries(states, (state, id) => (isRecord(state) ? readDeviceState(id, state) : undefined));
  } catch {
    warnS('keepDeviceStates', 'the stored states are damaged');
    return {};
  }
}

let isStoring = false;
let isOutdated = false;

/** One write at a time; changes that come meanwhile share the next one. */
async function store(): Promise<void> {
  isOutdated = true;
  if (isStoring) return;
  isStoring = true;
  while (isOutdated) {
    isOutdated = false;
    const { deviceState } = useDeviceStateStore.getState();
    await appAsyncStorage
      .setItem(STORAGE_KEY, writeText({ deviceState })!)
      .catch((error) => logS('keepDeviceStates', error));
  }
  isStoring = false;
}
