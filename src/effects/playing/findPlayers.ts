import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';

/** Returns the local ids of the devices that play an effect, according to their last reports. */
export const findPlayers = ({ id, air_purifier }: Pick<Effect, 'id' | 'air_purifier'>): string[] =>
  Object.entries(useDeviceStateStore.getState().deviceState).flatMap(([localDeviceId, state]) => {
    // A lamp that shows a colour can still report its last effect. A purifier doesn't report a scenario that has ended.
    const isPlaying = air_purifier || state.mode === LampColorMode.CMD;
    const isThisEffect = String(state.active_scene) === String(id);
    return state.status === DevicePowerStatus.ON && isPlaying && isThisEffect ? [localDeviceId] : [];
  });
