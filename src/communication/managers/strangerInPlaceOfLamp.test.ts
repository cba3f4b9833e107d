import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HomeWithStranger } from './testing/HomeWithStranger';

let home: HomeWithStranger;

beforeEach(() => {
  home = new HomeWithStranger();
  home.lamp.answersAtHome = false; // so the app can reach it only through the cloud
});
afterEach(() => home.stop());

// Only the cloud knows the lamp's address. During an outage, the app has to trust whatever announces itself.
it('a stranger that pretends to be the lamp during an outage is disconnected when the cloud is back', async () => {
  home.cloud.isUp = false;
  await home.startApp();
  await home.strangerPretendsToBeLamp();
  expect(home.receiverOfCommands()).toBe('the stranger');

  home.cloud.isUp = true;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(home.receiverOfCommands()).toBe('the cloud');
});

it('a stranger that was disconnected receives no requests when it pretends to be the lamp again', async () => {
  home.cloud.isUp = false;
  await home.startApp();
  await home.strangerPretendsToBeLamp();
  home.cloud.isUp = true;
  await vi.advanceTimersByTimeAsync(30_000);
  const earlierRequests = home.requestsToStranger();

  await home.strangerPretendsToBeLamp();
  await vi.advanceTimersByTimeAsync(30_000);

  expect(home.receiverOfCommands()).toBe('the cloud');
  expect(home.requestsToStranger()).toBe(earlierRequests);
});

// The app can't recognise a stranger until the cloud has reported the lamp's address.
it('while a stranger may be connected, the app requests the lamp’s address every 15 seconds', async () => {
  home.cloudRefusesToReportAddress();
  await home.startApp();
  await home.strangerPretendsToBeLamp();
  expect(home.receiverOfCommands()).toBe('the stranger');

  expect(await countAddressRequests({ seconds: 60 })).toBe(4);
});

it('while a stranger may be connected, a hidden app does not request the address until it is opened', async () => {
  home.cloudRefusesToReportAddress();
  await home.startApp();
  await home.strangerPretendsToBeLamp();
  expect(home.receiverOfCommands()).toBe('the stranger');

  Object.assign(document, { visibilityState: 'hidden' });
  expect(await countAddressRequests({ seconds: 60 })).toBe(0);

  Object.assign(document, { visibilityState: 'visible' });
  expect(await countAddressRequests({ seconds: 15 })).toBe(1);
});

/** Returns how often the app requests the address within the next seconds. */
async function countAddressRequests({ seconds }: { seconds: number }): Promise<number> {
  home.cloud.requests.length = 0;
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  return home.cloud.requests.filter((request) => request === 'POST /device/info/devices').length;
}
