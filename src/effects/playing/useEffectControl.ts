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
 * Plays a light effect or a scenario. Waits until all devices have answered or timed out, and resolves to the local ids
 * of those that have accepted it. Never rejects.
 */
export type EffectControl = (effect: Effect) => Promise<string[]>;

/** Returns undefined if the device has no record. */
export function useEffectControl(localDeviceId: string | undefined): EffectControl | undefined {
  const operations = useCommandState();
  const isKnown = useSelector((state: StoreState) => !!getDeviceById(localDeviceId)(state));
  const handleEffectControl = useCallback<EffectControl>(
    async (effect) =>
      localDeviceId && (await playEffect(localDeviceId, effect, operations)) ? [localDeviceId] : [],
    [localDeviceId, operations],
  );
  return isKnown ? handleEffectControl : undefined;
}

/** Returns a function that plays effects on a group or room, on those devices that the effect is made for. */
export function useGroupEffectControl(entityId: string | undefined): EffectControl | undefined {
  const operations = useCommandState();
  const { sendGroupCommand } = useApi();
  const handleGroupEffectControl = useCallback<EffectControl>(
    async (effect) => {
      const devices = getEntity(entityId)(getState())?.devices ?? [];
      return playEffectOnGroup(devices, effect, { ...operations, sendGroupCommand });
    },
    [entityId, operations, sendGroupCommand],
  );
  return entityId ? handleGroupEffectControl : undefined;
}
