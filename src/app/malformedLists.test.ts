import { beforeEach, expect, it } from 'vitest';
import { letCloudListDevices, letCloudRespond, readDeviceList } from './testing/cloudResponses';
import { type Phone, startPhone } from './testing/phonesOfOneCloud';

let phone: Phone;
beforeEach(async () => {
  phone = await startPhone();
});

const malformedId = { toString: 1 }; // can't be converted to text

it('a device with a malformed id is left out of the cloud’s list of devices', async () => {
  const lamp = { deviceId: 'lamp', routines: [{ id: 201 }] };
  letCloudListDevices([lamp, { deviceId: malformedId }]);

  expect(await readDeviceList(phone)).toEqual([lamp]);
});

it('a routine with a malformed id is left out of the cloud’s list for its device', async () => {
  letCloudListDevices([{ deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] }]);

  expect(await readDeviceList(phone)).toEqual([{ deviceId: 'lamp', routines: [{ id: 201 }] }]);
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  letCloudRespond('GET /config/product/lamp', {
    ...product,
    deviceTraits: [{ trait: 'of a newer app' }, power],
    widgets: [tile, { widget: 'of a newer app' }],
  });

  expect(await phone.fetchDeviceConfig('lamp')).toEqual({
    ...product,
    deviceTraits: [power],
    widgets: [tile],
  });
});
