import type { VirtualPhone } from '../virtualHome/startVirtualPhone';
import { passTime } from '../virtualHome/virtualTime';
import type { Choices } from './choices';
import type { RecordedHome } from './RecordedHome';

/** How old responses may be, in milliseconds. This is just less than the app allows for (`getReadLag`). */
const MAX_STALENESS_MS = 4_500;
const HOUR_MS = 3_600_000;

interface Trouble {
  /** Called at the start, and may affect the whole home. */
  begin?: (home: RecordedHome, choices: Choices) => void;
  /** Called when a user is about to do something, and may affect their phone. */
  before?: (home: RecordedHome, choices: Choices, phone: VirtualPhone) => void | Promise<void>;
  /** Called when the user has done something. */
  after?: (home: RecordedHome, choices: Choices, phone: VirtualPhone) => Promise<void>;
}

/** Conditions that make it hard to keep several phones in sync. */
export const troubles: Record<string, Trouble> = {
  /** Saves take seconds. */
  slowSaves: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.2)) cloud.setConditions(name, { saveDelay: between(1000, 4000) });
    },
  },
  /** The cloud's responses are slow or out of date. */
  lateResponses: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.3)) cloud.setConditions(name, { readDelay: between(300, 2000) });
      if (chance(0.3)) cloud.setConditions(name, { responseAge: between(0, MAX_STALENESS_MS) });
    },
  },
  /** For a while, a phone can read but not save, and has no live channel. */
  refusedSaves: {
    before({ cloud, history }, { chance, between }, phone) {
      if (!chance(0.15)) return;
      cloud.setConditions(phone.name, { refusal: 503 });
      phone.channel.connected = false;
      history.addToLog(`${phone.name} can't save`);
      setTimeout(
        () => {
          cloud.setConditions(phone.name, { refusal: undefined });
          history.addToLog(`${phone.name} can save again`);
          if (phone.isOpen) phone.openChannel();
        },
        between(10_000, 60_000),
      );
    },
  },
  /** A save arrives but its response gets lost, or the save takes longer than the phone waits. */
  lostResponses: {
    before({ cloud }, { chance, between }, { name }) {
      if (chance(0.1)) cloud.setConditions(name, { losesResponses: true });
      if (chance(0.05)) cloud.setConditions(name, { saveDelay: between(10_000, 20_000) });
    },
  },
  /** The live channel is dead, and the phone notices it only later. */
  deadChannels: {
    before({ history }, { chance, between }, phone) {
      if (!chance(0.1)) return;
      phone.channel.isDead = true;
      history.addToLog(`${phone.name} has a dead channel`);
      setTimeout(() => phone.isOpen && phone.openChannel(), between(0, 45_000));
    },
  },
  /** Events are repeated, up to half a minute later. */
  repeatedEvents: {
    begin({ cloud }, { chance, between }) {
      cloud.getRepeatDelay = () => (chance(0.3) ? between(0, 30_000) : 0);
    },
  },
  /** Phones are closed, even in the middle of a save, which then may or may not arrive. */
  closedApps: {
    async after(home, { chance, pick }, phone) {
      if (!chance(0.25)) return;
      await passTime(pick([30, 300, 800, 1500, 3000]));
      if (chance(0.3)) home.cloud.discardSaves(phone.name);
      home.closeApp(phone);
    },
  },
  /** The cloud leaves out empty fields, and sometimes even the automations. */
  missingLists: {
    before({ cloud }, { chance }, { name }) {
      const without = chance(0.3) ? ['automations'] : [];
      if (chance(0.3)) cloud.setConditions(name, { answerFormat: { isSparse: true, without } });
    },
  },
  /** Clocks are hours off, and are sometimes changed. */
  wrongClocks: {
    begin({ clocks }, { chance, between }) {
      for (const clock of clocks.values()) if (chance(0.6)) clock.ahead = HOUR_MS * between(-12, 12);
    },
    async before({ clocks, history }, { chance, between }, { name, run, homeSync }) {
      if (!chance(0.05)) return;
      clocks.get(name)!.ahead = HOUR_MS * between(-2, 2);
      history.addToLog(`${name}'s clock is changed`);
      // Waits until the app has reached the cloud. In reality, this happens before the user has returned from the
      // phone's settings.
      let hasRead = false;
      void run(() => homeSync.untilRead()).then(() => {
        hasRead = true;
      });
      while (!hasRead) await passTime(100);
    },
  },
  /** The cloud drops unknown fields of the app's settings, such as the times of changes. */
  droppedTimes: {
    begin({ cloud }) {
      cloud.dropsTimes = true;
    },
  },
  /** The cloud refuses settings with unknown fields, such as the times of changes. */
  refusedTimes: {
    begin({ cloud }) {
      cloud.refusesTimes = true;
    },
  },
  /** Requests arrive out of order. */
  unorderedRequests: {
    begin({ cloud }, { between }) {
      cloud.getRequestDelay = () => between(0, 5000);
    },
  },
};
