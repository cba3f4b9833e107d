import type { Choices } from './choices';
import type { VirtualPhone } from './startVirtualPhone';
import type { VirtualHome } from './VirtualHome';
import { pass } from './virtualTime';

/** Just less than the app counts on: `getReadLag`. */
const MOST_BEHIND = 4_500;
const HOUR_MS = 3_600_000;

interface Trouble {
  /** Holds for the whole home, from the beginning on. */
  begin?: (home: VirtualHome, choices: Choices) => void;
  /** May meet a phone whose user is about to do something. */
  before?: (home: VirtualHome, choices: Choices, phone: VirtualPhone) => void | Promise<void>;
  /** What he may do then. */
  after?: (home: VirtualHome, choices: Choices, phone: VirtualPhone) => Promise<void>;
}

/** What makes it hard to keep several phones in step. */
export const troubles: Record<string, Trouble> = {
  /** Saves take seconds. */
  slow: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.2)) cloud.setMood(name, { saving: between(1000, 4000) });
    },
  },
  /** The cloud's answers are slow, or out of date. */
  late: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.3)) cloud.setMood(name, { reading: between(300, 2000) });
      if (chance(0.3)) cloud.setMood(name, { behind: between(0, MOST_BEHIND) });
    },
  },
  /** For a while a phone can read and not save, and has no live channel. */
  refuse: {
    before({ cloud, chronicle }, { chance, between }, phone) {
      if (!chance(0.15)) return;
      cloud.setMood(phone.name, { refusal: 503 });
      phone.channel.connected = false;
      chronicle.tell(`${phone.name} can't save`);
      setTimeout(
        () => {
          cloud.setMood(phone.name, { refusal: undefined });
          chronicle.tell(`${phone.name} can save again`);
          if (phone.isOpen) phone.reconnect();
        },
        between(10_000, 60_000),
      );
    },
  },
  /** A save arrives and its answer gets lost, or it takes so long that the phone has given it up by then. */
  lost: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.1)) cloud.setMood(name, { losesAnswers: true });
      if (chance(0.05)) cloud.setMood(name, { saving: between(10_000, 20_000) });
    },
  },
  /** The live channel is dead, and the phone notices it later. */
  dead: {
    before({ chronicle }, { chance, between }, phone) {
      if (!chance(0.1)) return;
      phone.channel.isDead = true;
      chronicle.tell(`${phone.name} has a dead channel`);
      setTimeout(() => phone.isOpen && phone.reconnect(), between(0, 45_000));
    },
  },
  /** Events come once more, up to half a minute later. */
  twice: {
    begin({ cloud }, { chance, between }) {
      cloud.again = () => (chance(0.3) ? between(0, 30_000) : 0);
    },
  },
  /** Phones are put away, also in the middle of a save, which then arrives or doesn't. */
  away: {
    async after(home, { chance, pick }, phone) {
      if (!chance(0.25)) return;
      await pass(pick([30, 300, 800, 1500, 3000]));
      if (chance(0.3)) home.cloud.cut(phone.name);
      home.putAway(phone);
    },
  },
  /** The cloud doesn't name what is empty, and now and then not even the automations. */
  sparse: {
    before({ cloud }, { chance }, { name }) {
      const without = chance(0.3) ? ['automations'] : [];
      if (chance(0.3)) cloud.setMood(name, { wording: { isSparse: true, without } });
    },
  },
  /** Clocks are hours off, and now and then somebody sets his anew. */
  clocks: {
    begin({ clocks }, { chance, between }) {
      for (const clock of clocks.values()) if (chance(0.6)) clock.ahead = HOUR_MS * between(-12, 12);
    },
    async before({ clocks, chronicle }, { chance, between }, { name, run, homeExchange }) {
      if (!chance(0.05)) return;
      clocks.get(name)!.ahead = HOUR_MS * between(-2, 2);
      chronicle.tell(`${name} has another time`);
      // Back from the phone's settings, the app hears the cloud before its user can do anything.
      let isHeard = false;
      void run(() => homeExchange.untilRead()).then(() => {
        isHeard = true;
      });
      while (!isHeard) await pass(100);
    },
  },
  /** A cloud that forgets whatever it doesn't know of the app's settings. */
  strict: {
    begin({ cloud }) {
      cloud.isStrict = true;
    },
  },
  /** A cloud that takes no settings with something that it doesn't know. */
  picky: {
    begin({ cloud }) {
      cloud.refusesUnknown = true;
    },
  },
  /** Requests overtake each other on their way. */
  uneven: {
    begin({ cloud }, { between }) {
      cloud.way = () => between(0, 5000);
    },
  },
};
