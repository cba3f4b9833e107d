import { type Action, createAction } from '@reduxjs/toolkit';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';

/** The old and new number of a record that was renumbered, because the old one belongs to another phone's record. */
export interface Move {
  from: number;
  to: number;
}

export const syncDataFromCloudSignal = createAction('signal/syncDataFromCloudSignal');

/** A device was registered in the cloud, so automations have to refer to it by its new id. */
export const cloudDeviceIdUpdateSignal = createAction<
  Required<Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>>
>('signal/cloudDeviceIdUpdateSignal');

/** The live channel has opened. This phone has missed what others changed while the channel was closed. */
export const channelOpenSignal = createAction('signal/channelOpen');

/** A new routine or timer of this phone was renumbered, because another phone has used the same number. */
export const scheduleMovedSignal = createAction<Move & { kind: 'routines' | 'timers' }>(
  'signal/scheduleMoved',
);

/**
 * Another version of a schedule has won a conflict, but devices may have received the losing one, `overruled`. If the
 * losing side had removed the schedule, `overruled` is missing.
 */
export const scheduleOverruledSignal = createAction<
  ({ kind: 'routines'; overruled?: Routine } | { kind: 'timers'; overruled?: Timer }) & {
    id: number;
  }
>('signal/scheduleOverruled');

/** Another phone has created, changed or removed a schedule at `changedAt`, and has sent the change to the devices. */
export const scheduleChangedSignal = createAction<{
  kind: 'routines' | 'timers';
  id: number;
  changedAt: number;
}>('signal/scheduleChanged');

type WithMeta<A> = A & { meta: { isSaved?: boolean; isDerived?: boolean } };

/** Marks an action whose changes the cloud has already accepted. */
export const asSaved = <A extends Action>(action: A): WithMeta<A> => ({ ...action, meta: { isSaved: true } });

/** Marks an action that the app has derived from existing data. Any change that a user has made since wins over it. */
export const asDerivedChange = <A extends Action>(action: A): WithMeta<A> => ({
  ...action,
  meta: { isDerived: true },
});
