/*
 * Defines the events that clients report and the function that takes them. The `type` of an event
 * decides the shape of its payload.
 */
import type { DeviceUpdate } from '#/devices/devicesSlice';
import type { DeviceState } from '../messages/deviceState';

export const ActionTypes = {
  update_slot_count: 'update_slot_count',
  update_slot_track_status: 'update_slot_track_status',
  update_device_state: 'update_device_state',
  update_device: 'update_device',
  handle_fw_update_state_check: 'handle_fw_update_state_check',
} as const;
/**
 * Shares its name with the constant and is the union of its values. `ClientEvent` spells out its
 * types itself, so a new event has to be added in both places.
 */
export type ActionTypes = (typeof ActionTypes)[keyof typeof ActionTypes];

/** Clients don't change the stores themselves, but report events that are applied elsewhere. */
export type ClientEvent =
  | { type: 'update_slot_track_status'; payload: { localDeviceId: string } }
  | { type: 'update_slot_count'; payload: { localDeviceId: string; openSlotCount: number } }
  | { type: 'update_device_state'; payload: { localDeviceId: string; state: DeviceState } }
  | { type: 'update_device'; payload: DeviceUpdate }
  | { type: 'handle_fw_update_state_check'; payload: { localDeviceId: string; [field: string]: unknown } };

export type ClientEventDispatcher = (event: ClientEvent) => void;
