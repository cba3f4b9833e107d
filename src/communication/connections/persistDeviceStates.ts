import { appAsyncStorage } from '#/core/appStorage';
import { isInSafeMode } from '#/core/failedRuns';
import { isRecord } from '#/core/isRecord';
import { logS, warnS } from '#/core/logging/log';
import { mapEntries } from '#/core/mapEntries';
import { safeStringify } from '#/core/store/safeStringify';
import { sleep } from '#/core/time';
import type { DeviceState } from '../messages/deviceState';
import { useDeviceStateStore } from './deviceStateStore';
import { readDeviceState } from './readDeviceState';

type DeviceStates = Record<string, DeviceState>;

const STORAGE_KEY = 'device-state-storage';
const RETRY_MS = 1000;

/** Restores the states of the last run, and stores every change from then on. */
export async function persistDeviceStates(): Promise<void> {
  const [saved, isSafeMode] = await Promise.all([readStored(), isInSafeMode()]);
  const stored = isSafeMode ? {} : saved;
  // Devices may have reported newer values in the meantime.
  useDeviceStateStore.setState(({ deviceState }) => ({ deviceState: mergeStates(stored, deviceState) }));
  useDeviceStateStore.subscribe(({ deviceState }, before) => {
    if (deviceState !== before.deviceState) void store();
  });
  await store();
}

function mergeStates(stored: DeviceStates, fresh: DeviceStates): DeviceStates {
  const merged = { ...stored, ...fresh };
  for (const id of Object.keys(fresh)) merged[id] = { ...stored[id], ...fresh[id] };
  return merged;
}

/**
 * Reads the stored states, and retries until that works. Without them, the next save would overwrite the stored states
 * with almost nothing.
 */
async function readStored(): Promise<DeviceStates> {
  for (;;) {
    try {
      return parse(await appAsyncStorage.getItem(STORAGE_KEY));
    } catch (error) {
      logS('persistDeviceStates', error);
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
    warnS('persistDeviceStates', 'the stored states are damaged');
    return {};
  }
}

let isStoring = false;
let isOutdated = false;

/** Stores all states, one write at a time. Changes during a write are stored together by the next one. */
async function store(): Promise<void> {
  isOutdated = true;
  if (isStoring) return;
  isStoring = true;
  while (isOutdated) {
    isOutdated = false;
    const { deviceState } = useDeviceStateStore.getState();
    await appAsyncStorage
      .setItem(STORAGE_KEY, safeStringify({ deviceState })!)
      .catch((error) => logS('persistDeviceStates', error));
  }
  isStoring = false;
}
