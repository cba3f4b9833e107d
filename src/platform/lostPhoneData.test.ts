import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app runs in a browser page, and stores its data on a phone. If it loses the connection, it connects again.

describe('an app whose phone loses all data while they are disconnected', () => {
  let phone: TestPhone;
  beforeEach(async () => {
    phone = await startTestPhone(); // also connects the app
    expect(phoneLink.state).toBe('connected');

    await phone.stop();
    await expect.poll(() => phoneLink.state).toBe('lost');
    await rm(phone.folder, { recursive: true });
  });
  afterEach(() => phone.close());

  it('restarts when it connects again', async () => {
    const restartApp = vi.fn();
    onTestFinished(phoneEvents.outdated.listen(restartApp)); // the app restarts on this event

    await phone.restart();

    await vi.waitFor(() => expect(restartApp).toHaveBeenCalled());
  });

  it('doesn’t store its old data when it connects again', async () => {
    storeOnceConnected('old data');

    await phone.restart();

    await wait(100); // long enough to store the old data
    expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
  });
});

function storeOnceConnected(data: string) {
  const storing = openStorage('state').setItem('root', data);
  storing.catch(() => {}); // fails at the end of the test if the phone never accepts the data
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
