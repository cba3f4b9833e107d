import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { SlotHome } from './testing/SlotHome';

// A lamp has a slot for each routine and timer that it can store. The app shows how many slots are free.

let home: SlotHome;
afterEach(() => home.close());

// Old lamps have 16 slots, but can't count them, so the app does.
describe('the number of free slots of an old lamp', () => {
  it('falls by one when the user starts a timer', async () => {
    home = new SlotHome({ lamp: 'old', freeSlots: 3 });
    await home.userStartsTimer();
    expect(home.freeSlotsInApp()).toBe(2);
  });

  it('rises by one when the user stops the timer', async () => {
    home = new SlotHome({ lamp: 'old', freeSlots: 3 });
    await home.userStartsTimer();
    await home.userStopsTimer();
    expect(home.freeSlotsInApp()).toBe(3);
  });

  it('falls by two for a routine with two tasks for the lamp', async () => {
    home = new SlotHome({ lamp: 'old', freeSlots: 16 });
    await home.userAddsRoutine({ tasksFor: [['lamp'], ['lamp', 'other lamp']] });
    expect(home.freeSlotsInApp()).toBe(14);
    expect(home.countQuestions()).toBe(0); // The lamp couldn't answer.
  });

  it('never falls below 0, even if the app has miscounted', async () => {
    home = new SlotHome({ lamp: 'old', freeSlots: 0 });
    await home.userStartsTimer();
    expect(home.freeSlotsInApp()).toBe(0);
  });

  it('never rises above 16, even if the user stops a timer that has just ended', async () => {
    home = new SlotHome({ lamp: 'old', freeSlots: 16 });
    await home.userStopsTimer();
    expect(home.freeSlotsInApp()).toBe(16);
  });
});

// Newer lamps have 6 slots, and count them.
describe('the app asks a newer lamp how many slots are free', () => {
  beforeEach(() => {
    home = new SlotHome({ lamp: 'newer', freeSlots: 6 });
  });

  it('after the lamp has stored a routine', async () => {
    await home.userAddsRoutine({ tasksFor: [['lamp']] });
    expect(home.freeSlotsInApp()).toBe(5);
  });

  it('once after the start of a timer, and once after its end', async () => {
    await home.userStartsTimer();
    expect(home.freeSlotsInApp()).toBe(5);
    expect(home.countQuestions()).toBe(1);

    await home.userStopsTimer();
    expect(home.freeSlotsInApp()).toBe(6);
    expect(home.countQuestions()).toBe(2);
  });

  it('after the end of a timer, even if the user has just chosen another lamp for its next run', async () => {
    await home.userStartsTimer();
    home.userChoosesOtherLampForTimer();

    await home.userStopsTimer();

    expect(home.freeSlotsInApp()).toBe(6);
  });
});
