import { describe, expect, it } from 'vitest';
import { startPhoneWithVacuum } from './testing/phoneWithVacuum';

// The cloud passes each command on to the user's other phones. Some clouds also send it back to the phone that it comes
// from. The commands don't say which phone that is.

it('a command that comes back is ignored, because the user may have sent a newer one', async () => {
  const phone = startPhoneWithVacuum();
  phone.userStartsVacuum();
  phone.userStopsVacuum();
  await phone.seconds(1);

  phone.cloudSendsBackStart();

  expect(phone.shownState()).toBe('stopped');
});

it('a command of another phone is shown, even if this phone has sent the same one before', async () => {
  const phone = startPhoneWithVacuum();
  phone.userStartsVacuum();
  phone.cloudSendsBackStart();
  phone.userStopsVacuum();
  await phone.seconds(1);

  phone.otherPhoneStartsVacuum();

  expect(phone.shownState()).toBe('cleaning');
});

describe('a vacuum that refuses to stop', () => {
  it('gets the command again every second, until another phone starts the vacuum', async () => {
    const phone = startPhoneWithVacuum();
    phone.vacuumRefusesCommands();

    phone.userStopsVacuum();
    await phone.seconds(1);
    expect(phone.sentToVacuum()).toEqual(['stop', 'stop']);

    phone.otherPhoneStartsVacuum();
    await phone.seconds(5);
    expect(phone.sentToVacuum()).toEqual(['stop', 'stop']);
    expect(phone.shownState()).toBe('cleaning');
  });

  it('gets the command again even if an earlier start comes back from the cloud', async () => {
    const phone = startPhoneWithVacuum();
    phone.userStartsVacuum();
    await phone.seconds(1);

    phone.vacuumRefusesCommands();
    phone.userStopsVacuum();
    phone.cloudSendsBackStart();
    await phone.seconds(1);

    expect(phone.sentToVacuum()).toEqual(['start', 'stop', 'stop']);
  });
});
