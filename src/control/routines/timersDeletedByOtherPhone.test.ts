import { afterEach, beforeEach, expect, it } from 'vitest';
import { TimerHome } from './testing/TimerHome';

// Phones delete unknown timers from the lamps. That is a mistake if the user has just created the timer on another
// phone. The app on that phone then starts the timer again, for the time that is left.

let home: TimerHome;
beforeEach(() => {
  home = new TimerHome(); // at 12:00
});
afterEach(() => home.close());

it('a lamp gets back a new timer that another phone has deleted, with the same end', async () => {
  home.userStartsNewTimer({ lamps: ['hall'], until: '12:05' });
  await home.seconds(1);

  home.otherPhoneDeletesUnknownTimer();
  await home.seconds(5);

  expect(home.timerOn('hall')).toBe('until 12:05');
});

it('a lamp out of the app’s reach gets back its timer later, with the same end', async () => {
  home.userStartsNewTimer({ lamps: ['hall'], until: '12:05' });
  home.lampGoesOutOfReach('hall');
  home.otherPhoneDeletesUnknownTimer();
  await home.minutes(2);
  expect(home.timerOn('hall')).toBe('none');

  await home.lampComesBack('hall');

  expect(home.timerOn('hall')).toBe('until 12:05');
});
