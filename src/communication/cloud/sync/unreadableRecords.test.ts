import { beforeEach, describe, expect, it } from 'vitest';
import { getState } from '#/core/store/storeAccess';
import type { Room } from '#/devices/roomsSlice';
import { completeSettings, readSettingsPart } from '../document/settingsRecords';
import { ACCOUNT_TOKEN, createPhoneStore, receiveFromOtherPhone } from '../testing/createPhoneStore';
import { applyReceivedSettings } from './applySettings';

/*
 * The home may contain data that only a newer app can read. Each upload replaces the whole list in the cloud, so the
 * data must be part of it, or it would be lost. The app keeps such data outside the store (`settingsRecords.ts`).
 */

const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: 'pan', type: 'room', devices: [] };
const shownRooms = () => getState().rooms.list;
const roomsInNextUpload = () => completeSettings(ACCOUNT_TOKEN, { rooms: shownRooms() }).rooms;

beforeEach(() => void createPhoneStore({ rooms: [kitchen] }));

describe('a room whose list of devices this app can’t read', () => {
  const hall: Room = { ...kitchen, id: 'hall', name: 'Hall' };
  const unreadableHall = { ...hall, devices: 'in a new format' };

  beforeEach(() => receiveFromOtherPhone({ rooms: [kitchen, unreadableHall] }));

  it('is shown without devices', () => {
    expect(shownRooms()).toEqual([kitchen, { ...hall, devices: [] }]);
  });

  it('is uploaded with the unreadable list', () => {
    expect(roomsInNextUpload()).toEqual([kitchen, unreadableHall]);
  });

  it('is uploaded like that until a readable version is in the store', () => {
    // The app first reads a message, and then applies it to the store. An upload can start in between.
    const received = readSettingsPart(ACCOUNT_TOKEN, { rooms: [kitchen, hall] });
    expect(roomsInNextUpload()).toEqual([kitchen, unreadableHall]);

    applyReceivedSettings(received);
    expect(roomsInNextUpload()).toEqual([kitchen, hall]);
  });
});

it.each([
  ['an object', { toString: 1 }],
  ['the name of a built-in property', '__proto__'],
])('a room whose id is %s is not shown, but uploaded', (_, id) => {
  const oddRoom = { id, name: 'Odd' };
  receiveFromOtherPhone({ rooms: [kitchen, oddRoom] });

  expect(shownRooms()).toEqual([kitchen]);
  expect(roomsInNextUpload()).toEqual([kitchen, oddRoom]);
});
