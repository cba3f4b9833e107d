import { type Action, createAction } from '@reduxjs/toolkit';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';

/** A new record has got another number: the old one belongs to another phone's. */
export interface Move {
  from: number;
  to: number;
}

/** Fetches the user's settings from the cloud. */
export const syncDataFromCloudSignal = createAction('signal/syncDataFromCloudSignal');

/** A device was registered in the cloud: automations name it by its new id from now on. */
export const cloudDeviceIdUpdateSignal = createAction<
  Required<Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>>
>('signal/cloudDeviceIdUpdateSignal');

/** The live channel is open: what others changed before has gone unheard. */
export const channelOpenSignal = createAction('signal/channelOpen');

/** A new routine or timer of this phone has another number now: the old one belongs to another phone's. */
export const scheduleMovedSignal = createAction<Move & { kind: 'routines' | 'timers' }>(
  'signal/scheduleMoved',
);

/** Devices may have got another version of a schedule, or its removal, than the one that holds. */
export const scheduleOverruledSignal = createAction<
  ({ kind: 'routines'; overruled?: Routine } | { kind: 'timers'; overruled?: Timer }) & {
    id: number;
  }
>('signal/scheduleOverruled');

/** Another phone has changed, made or removed a schedule at that time, and told its devices. */
export const scheduleChangedSignal = createAction<{
  kind: 'routines' | 'timers';
  id: number;
  changedAt: number;
}>('signal/scheduleChanged');

type Told<A> = A & { meta: { isSaved?: boolean; isConclusion?: boolean } };

/** An action that brings the store what the cloud has taken. */
export const asSaved = <A extends Action>(action: A): Told<A> => ({ ...action, meta: { isSaved: true } });

/** One that the app has concluded from what was there: it undoes no order that a user has given since. */
export const asConclusion = <A extends Action>(action: A): Told<A> => ({
  ...action,
  meta: { isConclusion: true },
});
