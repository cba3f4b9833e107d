import { expect } from 'vitest';
import { ignoreLiveChanges } from './cloudTroubles';
import { cloud, type Phone, pause, roomsInCloud, startTwoPhones } from './phonesOfOneCloud';

/** A response that the cloud has sent, but that the phone hasn't received yet. */
interface LateResponse {
  /** Lets the phone receive the response. Resolves once the phone has had time to handle it. */
  arrive(): Promise<void>;
}

type HeldResponse = ReturnType<Phone['holdNextRead']>;

async function untilSent({ isHandled, release }: HeldResponse): Promise<LateResponse> {
  await isHandled;
  return {
    async arrive() {
      release();
      await pause();
    },
  };
}

/** Makes a phone request the home. Resolves once the response is on its way. */
export function requestHome(phone: Phone): Promise<LateResponse> {
  const response = phone.holdNextRead();
  phone.readHome();
  return untilSent(response);
}

/** Logs in another user, whose home doesn't arrive during the test. Until then, the login isn't finished. */
export function startNextLogin({ store, accountActions }: Phone): void {
  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('token-of-new-user'));
}

/** Whether the phone still shows its login screen, because the login isn't finished. */
export const showsLoginScreen = ({ store }: Phone): boolean => store.getState().account.isLoading;

/**
 * Adds a room on a phone. Before the phone uploads the room, it requests the home. Resolves once the response to this
 * request is on its way.
 */
export function addRoomAndRequestHome(phone: Phone, name: string): Promise<LateResponse> {
  const response = phone.holdNextRead();
  phone.addRoom(name);
  return untilSent(response);
}

/** Adds a room on a phone. Resolves once the cloud has saved it, and its response is on its way. */
export async function addRoomAndUpload(phone: Phone, name: string): Promise<LateResponse> {
  const response = phone.holdNextUpload();
  phone.addRoom(name);
  const lateResponse = await untilSent(response);
  expect(roomsInCloud()).toContain(name);
  return lateResponse;
}

/** Starts two phones that aren't notified of each other's changes. They still read and upload the home. */
export async function startUnnotifiedPhones(): Promise<[Phone, Phone]> {
  const phones = await startTwoPhones();
  ignoreLiveChanges();
  return phones;
}

/** Adds a room on a phone, and checks that the other phone doesn't notice it. Resolves once the cloud has the room. */
export async function addRoomUnnoticed(
  phone: Phone,
  name: string,
  { by: otherPhone }: { by: Phone },
): Promise<void> {
  phone.addRoom(name);
  await untilInCloud(name);
  await pause();
  expect(otherPhone.rooms()).not.toContain(name);
}

/** Waits until the cloud has saved a room. */
export const untilInCloud = (room: string): Promise<void> => expect.poll(roomsInCloud).toContain(room);

/** Returns the rooms in the cloud that the household didn't have at first, by name. Throws if one of those is missing. */
export function newRoomsInCloud(): string[] {
  const firstRooms = ['Kitchen', 'Living room', 'Bedroom'];
  const rooms = roomsInCloud();
  expect(rooms).toEqual(expect.arrayContaining(firstRooms));
  return rooms.filter((room) => !firstRooms.includes(room)).sort();
}

/** Returns each home with this room that a phone has sent to the others, as JSON. Throws if there is none. */
export function homesSentToOtherPhonesWith(room: string): string[] {
  const homes = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
  const withRoom = homes.filter((home) => home.includes(room));
  expect(withRoom).not.toEqual([]);
  return withRoom;
}
