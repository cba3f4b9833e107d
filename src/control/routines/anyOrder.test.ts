/*
 * Puts two lamps through random mixes of user actions and lamp faults, then compares each lamp
 * with the app. Every seed opens one home for all 20 rounds, so a round starts from whatever the
 * earlier ones left behind.
 */
import { afterEach, expect, it } from 'vitest';
import { type RandomEvent, RandomHome } from './testing/RandomHome';

let home: RandomHome;
afterEach(() => home.close());

const events: RandomEvent[] = [
  'the user adds a routine',
  'the user changes a routine',
  'the user switches a routine', // on or off
  'the user removes a routine',
  'a lamp goes out of reach',
  'a lamp comes back',
  'a lamp ignores commands',
  'a lamp refuses commands',
  'a lamp doesn’t answer', // but carries out commands
  'a lamp works again',
];

const seeds = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(seeds)(
  'lamps that work again get exactly the routines in the app, and nothing is left to do (random seed %d)',
  async (seed) => {
    home = new RandomHome({ seed });

    for (let round = 1; round <= 20; round++) {
      const lastEvents = await home.letHappen(events, { times: 20 }); // is printed if the test fails
      // A lamp that is still out of reach or refusing commands can't match the app, so the
      // comparison has to wait for this.
      await home.allLampsWorkAgain();

      for (const lamp of ['left', 'right'] as const) {
        expect(home.routinesOn(lamp), lastEvents).toEqual(home.routinesInAppFor(lamp));
        expect(home.hasWorkLeftFor(lamp), lastEvents).toBe(false);
      }
    }
  },
);
