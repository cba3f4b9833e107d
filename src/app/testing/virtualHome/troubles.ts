import type { VirtualPhone } from './startVirtualPhone';
import type { VirtualHome } from './VirtualHome';
import { pass } from './virtualTime';

/** The cloud's answers may be behind so long: the app counts on no more. */
const MOST_BEHIND = 4_500;

interface Trouble {
  /** Holds for the whole home, from the beginning on. */
  begin?: (home: VirtualHome) => void;
  /** May meet a phone whose user is about to do something. */
  meet?: (phone: VirtualPhone, home: VirtualHome) => void;
  /** What he may do afterwards. */
  end?: (phone: VirtualPhone, home: VirtualHome) => Promise<void>;
}

/** What makes it hard to keep several phones in step. */
export const troubles: Record<string, Trouble> = {
  /** Uploads take seconds. */
  slow: {
    meet({ name }, { cloud, choices: { chance, between } }) {
      if (chance(0.2)) cloud.setMood(name, { saving: between(1000, 4000) });
    },
  },
  /** The cloud's answers are slow, or out of date. */
  late: {
    meet({ name }, { cloud, choices: { chance, between } }) {
      if (chance(0.3)) cloud.setMood(name, { reading: between(300, 2000) });
      if (chance(0.3)) cloud.setMood(name, { behind: between(0, MOST_BEHIND) });
    },
  },
  /** For a while a phone can read and not save, and has no live channel. */
  refuse: {
    meet(phone, home) {
      const { cloud, choices, chronicle } = home;
      if (!choices.chance(0.15)) return;
      cloud.setMood(phone.name, { refusal: 503 });
      phone.channel.connected = false;
      chronicle.tell(`${phone.name} can't save`);
      setTimeout(
        () => {
          cloud.setMood(phone.name, { refusal: undefined });
          chronicle.tell(`${phone.name} can save again`);
          if (phone.isOpen) phone.reconnect();
        },
        choices.between(10_000, 60_000),
      );
    },
  },
  /** The live channel is dead, and the phone notices later. */
  dead: {
    meet(phone, { choices: { chance, between }, chronicle }) {
      if (!chance(0.1)) return;
      phone.channel.isDead = true;
      chronicle.tell(`${phone.name} has a dead channel`);
      setTimeout(() => phone.isOpen && phone.reconnect(), between(0, 45_000));
    },
  },
  /** Events come once more, up to half a minute later. */
  twice: {
    begin({ cloud, choices: { chance, between } }) {
      cloud.again = () => (chance(0.3) ? between(0, 30_000) : 0);
    },
  },
  /** Phones are put away, also in the middle of an upload. */
  away: {
    async end(phone, home) {
      const { chance, pick } = home.choices;
      if (!chance(0.25)) return;
      await pass(pick([300, 800, 1500, 3000])!);
      home.putAway(phone);
    },
  },
  /** A cloud that forgets whatever it doesn't know of the app's settings. */
  strict: {
    begin({ cloud }) {
      cloud.isStrict = true;
    },
  },
};
