import { ProductIds } from '#/core/productIds';
import { createRecord } from '../../../../simulated-home/household';
import { createAutomation, createEffect, createRoom, createRoutine, createTimer } from '../newRecords';
import type { Shared } from './VirtualCloud';

const createLamp = (name: string) => {
  const productId = ProductIds.E27_RGB;
  const ref = { localDeviceId: name, cloudDeviceId: `cloud ${name}`, productId };
  const fields = { name, productId, hardwareRevision: '3', firmwareVersion: 'V1.1.1.310' };
  return { ref, record: { ...createRecord('virtual', fields), ...ref } };
};
const [lamp1, lamp2, lamp3] = [createLamp('Lamp 1'), createLamp('Lamp 2'), createLamp('Lamp 3')];

/**
 * Creates a home with three records of each kind, so that several phones often change the same one. Rooms, groups,
 * devices and automations have their first name as their id.
 */
export const createFirstHome = (): Shared => ({
  settings: {
    devices: [lamp1.record, lamp2.record, lamp3.record],
    rooms: [
      { ...createRoom('Room 1'), devices: [lamp1.ref] },
      { ...createRoom('Room 2'), devices: [lamp2.ref] },
      { ...createRoom('Room 3'), devices: [lamp3.ref] },
    ],
    deviceGroups: [
      { id: 'Group 1', name: 'Group 1', type: 'group', devices: [lamp2.ref, lamp3.ref] },
      { id: 'Group 2', name: 'Group 2', type: 'group', devices: [lamp1.ref, lamp3.ref] },
      { id: 'Group 3', name: 'Group 3', type: 'group', devices: [lamp1.ref, lamp2.ref] },
    ],
    routines: [
      createRoutine({ id: 201, name: 'Routine 1', lamp: 'Lamp 1' }),
      createRoutine({ id: 202, name: 'Routine 2', lamp: 'Lamp 2' }),
      createRoutine({ id: 203, name: 'Routine 3', lamp: 'Lamp 3' }),
    ],
    timers: [
      createTimer({ id: 1, name: 'Timer 1', lamp: 'Lamp 1' }),
      createTimer({ id: 2, name: 'Timer 2', lamp: 'Lamp 2' }),
      createTimer({ id: 3, name: 'Timer 3', lamp: 'Lamp 3' }),
    ],
    automations: ['Automation 1', 'Automation 2', 'Automation 3'].map(createAutomation),
    configuration: { locale: '' },
  },
  effects: [createEffect(150, 'Effect 1'), createEffect(151, 'Effect 2'), createEffect(152, 'Effect 3')],
});
