import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type AppWithUpdates, startAppWithUpdates } from './testing/startAppWithUpdates';

// The app lists all devices for which the cloud has another firmware version. The user selects those to update.

let app: AppWithUpdates;
beforeAll(async () => {
  app = await startAppWithUpdates();
});
beforeEach(() => app.updates.reset());
afterAll(() => app.close());

it('the list contains only devices for which the cloud has another version', async () => {
  expect(await app.checkForUpdates()).toBe('succeeded');

  expect(app.listedDevices()).toContain('Bedside lamp');
  expect(app.listedDevices()).not.toContain('Kitchen lamp'); // runs the newest version of its model
});

it('the list keeps the user’s selection if it is opened again', async () => {
  await app.openList();
  app.selectDevice('Robot vacuum');

  await app.openList();

  expect(app.selectedDevices()).toEqual(['Robot vacuum']);
});

it('the list keeps the user’s selection when it adds a new device', async () => {
  await app.openList();
  app.selectDevice('Robot vacuum');

  await app.addOutdatedLamp('New lamp');
  await app.openList();

  expect(app.listedDevices()).toContain('New lamp');
  expect(app.selectedDevices()).toEqual(['Robot vacuum']);
});

it('the list stays as it was if a check fails', async () => {
  await app.openList();
  app.selectDevice('Robot vacuum');
  const listBefore = app.updates.getOffers();

  app.letChecksFail();
  expect(await app.checkForUpdates()).toBe('failed');

  expect(app.updates.getOffers()).toEqual(listBefore);
  expect(app.selectedDevices()).toEqual(['Robot vacuum']);
});
