import { afterEach, beforeEach, expect, it } from 'vitest';
import { SameNumberHome } from './testing/SameNumberHome';

// Lamps tell timers apart by their numbers. If two phones start timers with the same number, the second one replaces
// the first one on their lamps. The app then gives its own timer another number, so that both can run.

let home: SameNumberHome;
beforeEach(() => {
  home = new SameNumberHome(); // at 12:00
});
afterEach(() => home.close());

it('the app starts both timers again after it has changed the number of its own', async () => {
  home.otherPhoneStartsEggs({ lamps: ['kitchen'], until: '12:10' });
  home.userStartsTea({ lamps: ['kitchen', 'hall'], until: '12:05' });
  expect(home.timersOn('kitchen')).toEqual(['tea until 12:05']); // The eggs have been replaced.

  home.appRenumbersTea();
  await home.seconds(1);

  expect(home.timersOn('kitchen')).toEqual(['eggs until 12:10', 'tea until 12:05']);
  expect(home.timersOn('hall')).toEqual(['tea until 12:05']);
});

it('the user can stop a timer before its lamp has got the new number', async () => {
  home.userStartsTea({ lamps: ['hall'], until: '12:05' });
  home.cloudGoesDown(); // The app changes numbers on lamps only after it has read the cloud.
  home.appRenumbersTea();
  await home.seconds(1);

  home.userStopsTea();
  home.cloudComesBack();
  await home.seconds(10);

  expect(home.timersOn('hall')).toEqual([]);
});
