import { createAction } from '@reduxjs/toolkit';
import type { DeviceRecord } from '#/devices/devicesSlice';

/** Fetches the user's settings from the cloud. */
export const syncDataFromCloudSignal = createAction('signal/syncDataFromCloudSignal');

/** A device was registered in the cloud: automations name it by its new id from now on. */
export const cloudDeviceIdUpdateSignal = createAction<
  Required<Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>>
>('signal/cloudDeviceIdUpdateSignal');

/** The live channel is open: what others changed before has gone unheard. */
export const channelOpenSignal = createAction('signal/channelOpen');

/** The cloud has just been read: what could not be saved can be now. */
export const saveUnsentSignal = createAction('signal/saveUnsent');

/** The cloud could not be read; it may answer by now. */
export const readAgainSignal = createAction('signal/readAgain');
