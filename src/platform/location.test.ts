import { afterEach, expect, it } from 'vitest';
import { answerDialog, useDialogs } from './dialogs';
import { getLocationPermission, getPosition, requestLocationPermission } from './location';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
afterEach(() => phone.close());

it('asks the user once for the position, and remembers the answer', async () => {
  phone = await startTestPhone();
  expect(await getLocationPermission()).toBe('prompt');

  const answers = [requestLocationPermission(), requestLocationPermission()];
  await expect.poll(() => useDialogs.getState().dialogs.length).toBe(1);
  const [dialog] = useDialogs.getState().dialogs;
  answerDialog(dialog!.id, dialog!.buttons[0]);
  expect(await Promise.all(answers)).toEqual(['denied', 'denied']);

  await phone.restart();
  expect(await requestLocationPermission()).toBe('denied');
  expect(useDialogs.getState().dialogs).toEqual([]);
});

it('returns the position, or throws if it is unknown', async () => {
  phone = await startTestPhone({ position: { latitude: 48.14, longitude: 11.58 } });
  expect(await getPosition()).toEqual({ latitude: 48.14, longitude: 11.58 });
  await phone.close();
  phone = await startTestPhone({ position: null });
  await expect(getPosition()).rejects.toMatchObject({ name: 'PositionError', code: 2 });
});
