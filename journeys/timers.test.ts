import { it } from './fixtures.ts';
import {
  createTimer,
  expectNotRunning,
  expectRunning,
  goToTimer,
  restartWithFakeClock,
  skipSeconds,
  storeTimer,
} from './timerSteps.ts';

// A timer switches lamps on after a while, here after a minute. The lamps count down themselves.

it('a new timer can be started and stopped on two lamps', async ({ home, phone }) => {
  await createTimer(phone, { name: 'Eggs', lamps: ['Sofa lamp', 'Bedside lamp'] });

  await phone.press('Start');
  await expectRunning(home.device('Sofa lamp'));
  await expectRunning(home.device('Bedside lamp'));

  await phone.press('Stop');
  await expectNotRunning(home.device('Sofa lamp'));
  await expectNotRunning(home.device('Bedside lamp'));
});

it('a timer starts on no lamp if one of them refuses it', async ({ home, openPhone }) => {
  storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp', 'Bedside lamp'] });
  const phone = await openPhone();
  await goToTimer(phone, 'Eggs');
  home.device('Sofa lamp').atHome.faults.add({ what: 'routine', status: 500 }); // it refuses timers

  await phone.press('Start');

  await phone.expectText('Saving Timer Failed');
  await phone.press('OK');
  await phone.button('Start').waitFor();
  await expectNotRunning(home.device('Sofa lamp'));
  await expectNotRunning(home.device('Bedside lamp'));
});

it('a timer can’t be started while its lamp is disconnected', async ({ home, openPhone }) => {
  storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp'] });
  const phone = await openPhone();
  await goToTimer(phone, 'Eggs');
  await home.device('Sofa lamp').unplug();

  await phone.press('Start');

  await phone.expectText('Saving Timer Failed');
  await phone.press('OK');
  await phone.button('Start').waitFor();
});

it('renaming a timer doesn’t stop it if another phone has just started it', async ({ home, openPhone }) => {
  storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp'] });
  const [phone, otherPhone] = await Promise.all([openPhone(), openPhone()]);
  await goToTimer(phone, 'Eggs');
  await goToTimer(otherPhone, 'Eggs');

  await phone.press('Eggs'); // opens the form
  await phone.textbox().fill('Soft eggs');
  await otherPhone.press('Start');
  await otherPhone.button('Stop').waitFor();
  await expectRunning(home.device('Sofa lamp'));
  await phone.press('Save timer');

  await otherPhone.button('Soft eggs').waitFor();
  await expectRunning(home.device('Sofa lamp'));
  await phone.press('Stop'); // this phone also shows the timer as running
  await expectNotRunning(home.device('Sofa lamp'));
});

it('a timer can be started again once it has ended', async ({ home, openPhone }) => {
  storeTimer(home, { name: 'Eggs', lamps: ['Sofa lamp'] });
  const phone = await openPhone();
  await restartWithFakeClock(phone);
  await goToTimer(phone, 'Eggs');

  await phone.press('Start');
  await phone.button('Stop').waitFor();
  await expectRunning(home.device('Sofa lamp'));
  await skipSeconds(60, { home, phone }); // the timer ends

  await phone.press('Start');
  await phone.button('Stop').waitFor();
  await skipSeconds(10, { home, phone });
  await phone.expectText(/^(50|[1-4]\d) sec\.$/); // 50 seconds are left, or fewer on a slow machine

  await phone.press('Stop');
  await phone.button('Start').waitFor();
  await expectNotRunning(home.device('Sofa lamp'));
});
