import { useCallback } from 'react';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { useCommandState } from '#/control/deviceStateContext';
import { getEntity } from '#/control/groups/groupMembers';
import { getState, type StoreState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { playEffect } from './playEffect';
import { playEffectOnGroup } from './playEffectOnGroup';

/**
 * Plays a light effect or a scenario. Never fails; answers the local ids of the devices that took it,
 * once all have said so or had their time.
 */
export type EffectControl = (effect: Effect) => Promise<string[]>;

/** The way to play effects on a device; nothing for one without a record. */
export function useEffectControl(localDeviceId: string | undefined): EffectControl | undefined {
  const routes = useCommandState();
  const isKnown = useSelector((state: StoreState) => !!getDeviceById(localDeviceId)(state));
  const handleEffectControl = useCallback<EffectControl>(
    async (effect) =>
      localDeviceId && (await playEffect(localDeviceId, effect, routes)) ? [localDeviceId] : [],
    [localDeviceId, routes],
  );
  return isKnown ? handleEffectControl : undefined;
}

/** The way to play effects on a group or room, on those of its devices that an effect is made for. */
export function useGroupEffectControl(entityId: string | undefined): EffectControl | undefined {
  const routes = useCommandState();
  const { sendGroupCommand } = useApi();
  const handleGroupEffectControl = useCallback<EffectControl>(
    async (effect) => {
      const devices = getEntity(entityId)(getState())?.devices ?? [];
      return playEffectOnGroup(devices, effect, { ...routes, sendGroupCommand });
    },
    [entityId, routes, sendGroupCommand],
  );
  return entityId ? handleGroupEffectControl : undefined;
}
