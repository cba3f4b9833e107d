import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it, vi } from 'vitest';
import {
  connectLampToBusyPage,
  connectLampToPage,
  openPage,
  startLamp,
} from './testing/connectLampToPage.ts';

// The app is a page in a browser, which can't connect to lamps itself. The phone does that for the page.

describe('a lamp that is connected to the page', () => {
  // After a normal end, the lamp would still carry out old commands that are on their way.
  it('gets a reset when the page closes the connection', async () => {
    const { lamp, page } = await connectLampToPage();

    await page.closeConnection();

    expect(await lamp.end).toBe('ECONNRESET');
  });

  it('can’t fill the phone’s memory while the page is busy', async () => {
    const { lamp, page } = await connectLampToBusyPage();

    lamp.send({ megabytes: 32 });
    await vi.waitFor(() => expect(page.receivedMegabytes()).toBeGreaterThan(0));
    await sleep(300); // without a limit, much more would arrive in this time
    expect(page.receivedMegabytes()).toBeLessThan(0.25);

    page.stopBeingBusy();
    await vi.waitFor(() => expect(page.receivedMegabytes()).toBe(32)); // nothing is lost
  });
});

it('a page that is closed while the phone looks up a lamp’s address is not connected to the lamp', async () => {
  const lamp = await startLamp();
  const page = openPage();

  const connection = page.connectTo(lamp); // begins with the lookup
  page.close();

  await expect(connection).rejects.toThrow('Socket is closed');
  await sleep(100); // a connection would reach the lamp in this time
  expect(lamp.countConnections()).toBe(0);
});
