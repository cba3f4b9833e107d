import { ProductIds } from '#/core/productIds';
import { createRecord } from '../../../../simulated-home/household';
import { room, routine, timer } from '../newRecords';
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

const refer = ({ localDeviceId, cloudDeviceId, productId }: (typeof lamps)[number]) => ({
  localDeviceId,
  cloudDeviceId,
  productId,
});

/** Creates a home with three records of each kind, so that several phones often change the same one. */
export const createFirstHome = (): Shared => ({
  settings: {
    devices: lamps,
    rooms: lamps.map((lamp, index) => ({ ...room(`Room ${index}`), devices: [refer(lamp)] })),
    deviceGroups: three.map((index) => ({
      id: `g${index}`,
      name: `Group ${index}`,
      type: 'group',
      devices: lamps.filter((_, other) => other !== index).map(refer),
    })),
    routines: three.map((index) => routine(201 + index, `Routine ${index}`, `lamp${index}`)),
    timers: three.map((index) => timer(1 + index, `Timer ${index}`, `lamp${index}`)),
    automations: three.map((index) => ({
      id: `a${index}`,
      name: `Automation ${index}`,
      isEnabled: true,
      triggers: [],
      conditions: [],
      actions: [],
    })),
    configuration: { locale: '' },
  },
  effects: three.map((index) => ({
    id: 150 + index,
    label: `Effect ${index}`,
    colors: ['#000000'],
    commands: 'mine',
  })),
});
