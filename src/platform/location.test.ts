import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { answerDialog, useDialogs } from './dialogs';
import { getLocationPermission, getPosition, requestLocationPermission } from './location';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
afterEach(() => phone.close());

const getDialogs = () => useDialogs.getState().dialogs;

describe('the permission to use the position', () => {
  beforeEach(async () => {
    phone = await startTestPhone();
    expect(await getLocationPermission()).toBe('prompt');
  });

  it('is requested with a single dialog, even if two parts of the app need it', async () => {
    const firstRequest = requestLocationPermission();
    const secondRequest = requestLocationPermission();
    await expect.poll(getDialogs).toHaveLength(1);
    refuse();

    expect(await firstRequest).toBe('denied');
    expect(await secondRequest).toBe('denied');
  });

  it('isn’t requested again after a refusal, not even when the phone has restarted', async () => {
    const request = requestLocationPermission();
    await expect.poll(getDialogs).toHaveLength(1);
    refuse();
    await request;

    await phone.restart();

    expect(await requestLocationPermission()).toBe('denied');
    expect(getDialogs()).toEqual([]);
  });

  function refuse() {
    const [dialog] = getDialogs();
    const [refuseButton] = dialog!.buttons; // phones show this button first
    answerDialog(dialog!.id, refuseButton);
  }
});

it('the app gets the phone’s position', async () => {
  const munich = { latitude: 48.14, longitude: 11.58 };
  phone = await startTestPhone({ position: munich });

  expect(await getPosition()).toEqual(munich);
});

it('the app gets an error if the phone doesn’t know its position', async () => {
  phone = await startTestPhone({ position: null });

  const POSITION_UNAVAILABLE = 2; // the code that browsers use
  await expect(getPosition()).rejects.toMatchObject({ name: 'PositionError', code: POSITION_UNAVAILABLE });
});
