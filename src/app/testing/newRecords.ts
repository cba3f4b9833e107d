import type { Room } from '#/devices/roomsSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Timer } from '#/devices/schedules/timersSlice';

export const room = (name: string): Room => ({
  id: name,
  name,
  icon: 'room_kitchen',
  type: 'room',
  devices: [],
});
const task = (localDeviceId: string): ScheduleTask => ({
  name: 'on',
  devices: [localDeviceId],
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness: 50, sceneId: 0 },
});
export const routine = (id: number, name: string, localDeviceId: string): Routine => ({
  id,
  name,
  isEnabled: true,
  type: 'FIXED_TIME',
  dayOfWeek: [1],
  hour: 7,
  minute: 0,
  tasks: [task(localDeviceId)],
});
export const timer = (id: number, name: string, localDeviceId: string): Timer => ({
  id,
  name,
  duration: 60_000,
  tasks: [task(localDeviceId)],
});
