import { afterEach, expect, it } from 'vitest';
import { answerDialog, useDialogs } from './dialogs';
import { getLocationPermission, getPosition, requestLocationPermission } from './location';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
afterEach(() => phone.close());

const getDialogs = () => useDialogs.getState().dialogs;

it('the user is asked only once for access to the position', async () => {
  phone = await startTestPhone();
  expect(await getLocationPermission()).toBe('prompt');

  const firstRequest = requestLocationPermission();
  const secondRequest = requestLocationPermission();
  await expect.poll(getDialogs).toHaveLength(1);
  const [dialog] = getDialogs();
  const [refuse] = dialog!.buttons;
  answerDialog(dialog!.id, refuse);
  expect(await firstRequest).toBe('denied');
  expect(await secondRequest).toBe('denied');

  await phone.restart();
  expect(await requestLocationPermission()).toBe('denied');
  expect(getDialogs()).toEqual([]);
});

it('the app gets the phone’s position', async () => {
  const munich = { latitude: 48.14, longitude: 11.58 };
  phone = await startTestPhone({ position: munich });

  expect(await getPosition()).toEqual(munich);
});

it('the app gets an error if the phone doesn’t know its position', async () => {
  phone = await startTestPhone({ position: null });

  await expect(getPosition()).rejects.toMatchObject({ name: 'PositionError', code: 2 });
});
