import { beforeAll, beforeEach, expect, it, onTestFinished } from 'vitest';
import { getDeviceList } from '#/devices/devicesSlice';
import type { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

// The app lists all devices for which the cloud has another firmware version. The user selects those to update.

let app: Phone;
/** The store behind the list. */
let updateQueue: typeof useUpdateQueueStore;

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices();
  updateQueue = (await import('#/firmware/updateQueueStore')).useUpdateQueueStore;
});
beforeEach(() => updateQueue.setState({ lastRefresh: undefined, queue: {} })); // as at the start of the app

/** Checks all devices for updates. Resolves to whether that has worked. */
const checkAll = () => updateQueue.getState().refreshQueue(getDeviceList(app.getState()));
/** Does what happens when the user opens the list. */
const openList = () => updateQueue.getState().refreshIfNeeded(getDeviceList(app.getState()));

const select = (name: string) => updateQueue.getState().toggleQueueItemSelection(home.device(name).deviceId);
const isListed = (name: string) => home.device(name).deviceId in updateQueue.getState().queue;
const getSelected = () =>
  Object.values(updateQueue.getState().queue)
    .filter(({ isSelected }) => isSelected)
    .map(({ localDeviceId }) => home.device(localDeviceId).name);

it('the list contains only devices for which the cloud has another version', async () => {
  expect(await checkAll()).toBe(true);

  expect(isListed('Bedside lamp')).toBe(true);
  expect(isListed('Kitchen lamp')).toBe(false); // runs the newest version of its model
});

it('the list keeps the user’s selection if it is opened again', async () => {
  await openList();
  select('Robot vacuum');

  await openList();

  expect(getSelected()).toEqual(['Robot vacuum']);
});

it('the list keeps the user’s selection when it adds a new device', async () => {
  await openList();
  select('Robot vacuum');

  const { productId, hardwareRevision } = home.device('Bedside lamp').record;
  const device = { name: 'New lamp', productId, hardwareRevision, firmwareVersion: 'V1.1.1.310' };
  await app.untilRoute(await home.addDevice(device), 'local');
  await openList();

  expect(isListed('New lamp')).toBe(true);
  expect(getSelected()).toEqual(['Robot vacuum']);
});

it('the list stays as it was if a check fails', async () => {
  await openList();
  select('Robot vacuum');
  const { queue } = updateQueue.getState();

  cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
  onTestFinished(() => cloud.faults.clear());
  expect(await checkAll()).toBe(false);

  expect(updateQueue.getState().queue).toEqual(queue);
  expect(getSelected()).toEqual(['Robot vacuum']);
});
