import { lampTask, wakeup } from '#/control/testing/schedules';
import { ProductIds } from '#/core/productIds';
import type { Room } from '#/devices/roomsSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { createRecord } from '../../../../simulated-home/household';
import type { Shared } from './VirtualCloud';

const three = [0, 1, 2];

const lamps = three.map((index) => ({
  ...createRecord('virtual', {
    name: `Lamp ${index}`,
    productId: ProductIds.E27_RGB,
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  }),
  localDeviceId: `lamp${index}`,
  cloudDeviceId: `cloud${index}`,
  aesKey: `${index}`.repeat(32),
  accessToken: `${index}`.repeat(20),
}));

export const room = (id: string, name: string): Room => ({ id, name, icon: 'i', type: 'room', devices: [] });
export const routine = (id: number, name: string, hour: number) => wakeup(['lamp0'], { id, name, hour });
export const timer = (id: number, name: string): Timer => ({
  id,
  name,
  duration: 600_000,
  tasks: [lampTask(['lamp0'])],
});

/** Three of everything, so that several phones often meet at one. */
export const createFirstHome = (): Shared => ({
  settings: {
    devices: lamps,
    rooms: lamps.map(({ localDeviceId, cloudDeviceId, productId }, index) => ({
      ...room(`r${index}`, `Room ${index}`),
      devices: [{ localDeviceId, cloudDeviceId, productId }],
    })),
    deviceGroups: [],
    routines: three.map((index) => routine(201 + index, `R${index}`, 6)),
    timers: three.map((index) => timer(1 + index, `T${index}`)),
    automations: [],
    configuration: { locale: '' },
  },
  effects: [],
});
