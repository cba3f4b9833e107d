import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { TimerHome } from './testing/TimerHome';

let home: TimerHome;
beforeEach(() => {
  home = new TimerHome(); // at 12:00
});
afterEach(() => home.close());

it('a running timer ends on its lamp when another phone removes it', async () => {
  home.userStartsTimer({ lamps: ['hall'], until: '12:05' });
  await home.seconds(1);

  home.otherPhoneRemovesTimer(); // It doesn't know of the start yet, so it sends nothing to the lamp.
  await home.seconds(5);

  expect(home.timerOn('hall')).toBe('none');
});

it('a timer that another phone stops and at once starts again keeps running', async () => {
  home.userStartsTimer({ lamps: ['hall'], until: '12:05' });
  await home.seconds(1);

  home.otherPhoneStopsTimer();
  home.otherPhoneStartsTimer({ lamps: ['hall'], until: '12:10' });
  home.appLearnsOnlyOfStop(); // The app must not end the new countdown.
  await home.seconds(5);

  expect(home.timerOn('hall')).toBe('until 12:10');
});

// Phones learn from the cloud which timers are running. If the start of a timer doesn't get there, other phones stop the
// timer by mistake.
describe('a timer that another phone has stopped', () => {
  it('is started again if the cloud lacks its start', async () => {
    home.userStartsTimer({ lamps: ['hall'], until: '12:05' }); // The cloud doesn't get the start.
    home.otherPhoneStopsTimer();
    await home.seconds(15); // Until then, the start could still be on its way to the cloud.
    expect(home.timerOn('hall')).toBe('none');

    await home.appReadsCloud(); // and notices that the start is missing

    expect(home.timerOn('hall')).toBe('until 12:05');
  });

  it('stays stopped if the cloud only lacks its new name', async () => {
    home.userStartsTimer({ lamps: ['hall'], until: '12:05' });
    home.cloudSavesStart();
    home.userRenamesTimer('Green tea'); // The cloud doesn't get the name.
    home.otherPhoneStopsTimer();
    await home.seconds(15); // Until then, the name could still be on its way to the cloud.

    await home.appReadsCloud(); // and notices that the name is missing

    expect(home.timerOn('hall')).toBe('none');
  });
});
