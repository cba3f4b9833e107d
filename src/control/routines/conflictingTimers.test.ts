import { afterEach, beforeEach, expect, it } from 'vitest';
import { TimerHome } from './testing/TimerHome';

// The app deletes a timer from a lamp if it doesn't know that the timer is running. That is a mistake if another phone
// has just started the timer. When the app learns of the start, it sends the timer to the lamp again.

let home: TimerHome;
beforeEach(() => {
  home = new TimerHome(); // at 12:00
});
afterEach(() => home.close());

it('a lamp gets back a timer that the app has deleted by mistake', async () => {
  home.otherPhoneStartsTimer({ lamps: ['hall', 'attic'], until: '12:05' });
  await home.appDeletesUnknownTimerFrom('hall');
  expect(home.timerOn('hall')).toBe('none');
  expect(home.timerOn('attic')).toBe('until 12:05');

  await home.appLearnsOfStart();
  await home.seconds(1);
  expect(home.timerOn('hall')).toBe('until 12:05');
  expect(home.timerOn('attic')).toBe('until 12:05');
});

// The app only looks for mistakes that it has made since the start.
it('a lamp also gets back its timer if the start seems to be later than the mistake', async () => {
  home.clockOfOtherPhoneIsFast({ seconds: 1 });
  home.otherPhoneStartsTimer({ lamps: ['hall'], until: '12:05' }); // at 12:00:01 by its clock
  await home.appDeletesUnknownTimerFrom('hall'); // at 12:00:00

  await home.appLearnsOfStart();
  await home.seconds(1);

  expect(home.timerOn('hall')).toBe('until 12:05');
});

it('a lamp doesn’t get back a timer that the user is stopping, even if another lamp is slow to stop', async () => {
  home.otherPhoneStartsTimer({ lamps: ['hall', 'attic'], until: '12:05' });
  await home.appDeletesUnknownTimerFrom('hall');
  await home.appLearnsOfStart();

  home.lampFreezes('attic');
  home.userStopsTimer();
  await home.seconds(5);

  expect(home.timerOn('hall')).toBe('none');
});

it('a lamp that has got back its timer loses it again if another phone has just stopped it', async () => {
  home.otherPhoneStartsTimer({ lamps: ['hall'], until: '12:05' });
  await home.appDeletesUnknownTimerFrom('hall');
  await home.appLearnsOfStart();
  await home.seconds(1);
  expect(home.timerOn('hall')).toBe('until 12:05');

  home.appLearnsOfStop();
  await home.seconds(5);
  expect(home.timerOn('hall')).toBe('none');
});

it('a lamp that has got back its timer is switched on at the end, even if the lamp is slightly late', async () => {
  home.otherPhoneStartsTimer({ lamps: ['hall'], until: '12:05' });
  await home.appDeletesUnknownTimerFrom('hall');
  await home.appLearnsOfStart();

  await home.untilTimerEndsInApp();
  expect(home.hasSwitchedOn('hall')).toBe(false); // The timer is still running on the lamp.

  await home.seconds(1);
  expect(home.hasSwitchedOn('hall')).toBe(true);
});
