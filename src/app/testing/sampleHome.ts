/*
 * Defines the fixed records of one home and puts them into the store of opened test controls. The
 * records depend on each other: the room, the group, the routine and the automation refer to the
 * devices by id or reference, and the timer reuses the routine's tasks. `addSampleRecords` fills a
 * home with them, and `removals` then supplies the actions that take them out again, one function
 * per kind.
 */
import type { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine } from '#/control/testing/schedules';
import { ProductIds } from '#/core/productIds';
import { type DeviceGroup, deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { toDeviceRef } from '#/devices/deviceRef';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { type Room, roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';

/*
 * The home of a German user. The test of the German app accepts the user's names everywhere, so none of them may be
 * English: an untranslated label such as "Kitchen" would count as the name of the room.
 */

const device = (localDeviceId: string, name: string, productId: string): DeviceRecord => ({
  localDeviceId,
  cloudDeviceId: `cloud-${localDeviceId}`,
  name,
  productId,
  hardwareRevision: '3',
  firmwareVersion: 'V1.1.1.900',
  onboardingComplete: true,
  // Without this, a guide would cover the air purifier's screen.
  reminders: { airPuvraOperationGuide: { id: 'airPuvraOperationGuide', checked: true } },
});

export const lamp = device('lamp', 'Sofalampe', ProductIds.E27_RGB);
export const strip = device('strip', 'Regal', ProductIds.LED_STRIP_RGBCW);
export const vacuum = device('vacuum', 'Robbie', ProductIds.ZR2);
export const purifier = device('purifier', 'Frische Luft', ProductIds.AIR_PUVRA);
/**
 * `addSampleRecords` adds just the devices in this list, in this order.
 */
const devices = [lamp, strip, vacuum, purifier];

/**
 * The strip is in this room and also in the group `evening`, so its removal concerns both. The
 * lamp is in the group but in no room.
 */
export const kitchen: Room = {
  id: 'kitchen',
  name: 'Küche',
  icon: 'room_kitchen',
  type: 'room',
  devices: [toDeviceRef(strip), toDeviceRef(vacuum)],
};
export const evening: DeviceGroup = {
  id: 'evening',
  name: 'Abend',
  type: 'group',
  devices: [toDeviceRef(lamp), toDeviceRef(strip)],
};
/**
 * These strings must equal the `localDeviceId` of `lamp` and `strip`.
 */
export const routine: Routine = createWakeupRoutine(['lamp', 'strip'], { name: 'Aufwachen' });
/**
 * The duration is in milliseconds: 600,000 / 60,000 = 10 minutes. The tasks are the routine's own
 * array, not a copy, so a change in place would affect both records.
 */
export const timer: Timer = { id: 1, name: 'Nickerchen', duration: 600_000, tasks: routine.tasks };
export const automation: Automation = {
  id: 'sunset',
  name: 'Dämmerung',
  isEnabled: true,
  triggers: [
    {
      name: 'Spät',
      timer: { hour: '20', minute: '0', second: '0', dayOfWeek: [1], timeZone: 'Europe/Berlin' },
    },
  ],
  actions: [
    {
      name: 'Leuchten',
      entityInfo: [toDeviceRef(lamp)],
      service: { deviceType: DeviceTypes.LIGHT, state: { status: 'on' } },
    },
  ],
  conditions: [],
};
export const effect: Effect = {
  id: 150,
  label: 'Lagerfeuer',
  colors: ['#FF8000'],
  commands: '5ch 65535 30000 0 0 0 65535 500;p 1000;',
  rgb_cwww: true,
};
export const scenario: Effect = {
  id: 250,
  label: 'Gäste',
  colors: [],
  commands: 'rm 7 7;p 420000;',
  icon: 'scene_star',
  air_purifier: true,
};

type Home = ReturnType<typeof openTestControls>;

/** Gives a home one record of each kind. */
export function addSampleRecords({ addDevice, store: { dispatch, getState } }: Home): void {
  // The devices come first, so the records that follow refer to devices that the home already has.
  for (const record of devices) addDevice(record.localDeviceId, {}, record);
  dispatch(roomActions.setRooms([kitchen]));
  dispatch(deviceGroupActions.setDeviceGroups([evening]));
  // Routines, timers and automations are passed as objects with the ids as keys. The timer's
  // numeric id 1 becomes the key '1'.
  dispatch(routineActions.setRoutines({ [routine.id]: routine }));
  dispatch(timerActions.setTimers({ [timer.id]: timer }));
  dispatch(automationActions.setAutomations({ [automation.id]: automation }));
  // The effects that the store already offers stay at the front of the list. Without them, the
  // action would carry only these two.
  dispatch(effectActions.setEffects([...getAllEffects(getState()), effect, scenario]));
}

/**
 * Calling this with a device returns a function without parameters, like the other entries of
 * `removals`. Nothing is dispatched until a caller passes on the action.
 */
const withoutDevice =
  ({ localDeviceId }: DeviceRecord) =>
  () =>
    deviceActions.removeDeviceWithoutSync({ localDeviceId });

/** The actions that a phone dispatches when it learns of a removal on another phone. */
export const removals = {
  lamp: withoutDevice(lamp),
  strip: withoutDevice(strip),
  vacuum: withoutDevice(vacuum),
  purifier: withoutDevice(purifier),
  room: () => roomActions.setRooms([]),
  group: () => deviceGroupActions.setDeviceGroups([]),
  routine: () => routineActions.setRoutines({}),
  timer: () => timerActions.setTimers({}),
  automation: () => automationActions.setAutomations({}),
  // The empty list leaves out `scenario` as well as `effect`, which is why `scenario` has no entry
  // of its own.
  effect: () => effectActions.setEffects([]),
};

export type RecordKind = keyof typeof removals;
