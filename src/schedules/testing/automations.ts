import { ProductIds } from '#/core/productIds';
import type { Automation } from '#/devices/schedules/automation';

/** Returns an automation that switches on some lamps at noon on Mondays, but only after sunset. Its id is its name. */
export const lampsAtNoon = (name: string, lampIds = ['lamp']): Automation => ({
  id: name,
  name,
  isEnabled: true,
  triggers: [
    { name: 'Noon', timer: { dayOfWeek: [1], hour: '12', minute: '0', second: '00', timeZone: 'UTC' } },
  ],
  actions: [
    {
      name: 'Light',
      entityInfo: lampIds.map((localDeviceId) => ({ localDeviceId, productId: ProductIds.E27_RGB })),
      service: { deviceType: 'light', state: { status: 'on' } },
    },
  ],
  conditions: [
    {
      name: 'After sunset',
      sun: { latitude: 1, longitude: 2, timeZone: 'UTC', sunSet: { offset: '+', dayOfWeek: [1] } },
    },
  ],
});
