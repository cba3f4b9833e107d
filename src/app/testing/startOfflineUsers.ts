import { delayRequests } from './cloudTroubles';
import { createSmallHome } from './createSmallHome';
import { OfflineChanges } from './OfflineChanges';
import { type Phone, startPhone, untilSynced } from './phonesOfOneCloud';
import { createRandomFromSeed, printStepsOfFailedTest } from './randomSteps';
import { homeInCloud } from './wholeHome';

/** Waits less than the real app, so that the test is faster. */
const startFastPhone = () =>
  startPhone({
    settling: 3000, // for requests in flight, instead of 15 seconds
    uploadRest: 400, // between two uploads, instead of 2 seconds
  });

interface OfflineUsers {
  phones: Phone[];
  /**
   * Lets each user rename, move, remove and create things at random, while no phone is online. The home is small, so
   * they often change the same thing.
   */
  changeHome(): Promise<void>;
  /** Lets all phones upload their changes at the same time, and waits until they are in sync. */
  goOnline(): Promise<void>;
  /**
   * Returns a sentence for each change that the home in the cloud lacks, such as 'rooms/1 is back'. If two users have
   * changed the same field, either change may win.
   */
  findLostChanges(): string[];
}

/** Starts the phones of three users who share a home. */
export async function startOfflineUsers(): Promise<OfflineUsers> {
  const random = createRandomFromSeed();
  const changes = new OfflineChanges(random);
  printStepsOfFailedTest(() => changes.log);
  await createSmallHome();
  const users = [
    { name: 'Alice', phone: await startFastPhone() },
    { name: 'Bob', phone: await startFastPhone() },
    { name: 'Carol', phone: await startFastPhone() },
  ];
  const phones = users.map(({ phone }) => phone);
  return {
    phones,
    async changeHome() {
      for (const user of users) {
        await user.phone.goOffline();
        changes.renameRecords(user);
        const device = changes.pickDevice(user);
        changes.moveToOtherRoom(user, device);
        changes.addToGroupOrTakeOut(user, device);
        changes.removeRecords(user);
        changes.createRecords(user, device);
      }
    },
    async goOnline() {
      delayRequests(() => 1000 * random()); // so that requests arrive in random order
      for (const phone of phones) phone.goOnline();
      // At the same time, each user creates an automation and an effect, which isn't possible offline.
      await Promise.all(users.map((user) => changes.createAutomationAndEffect(user)));
      await untilSynced(...phones);
    },
    findLostChanges: () => changes.findLost(homeInCloud()),
  };
}
