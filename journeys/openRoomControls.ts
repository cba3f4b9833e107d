import type { OpenPhone } from './testedApp.ts';

/** Opens the controls for all lights of a room. Its tile opens its devices, and there, its name opens the controls. */
export async function openRoomControls(phone: OpenPhone, room: string): Promise<void> {
  await phone.openTab('Rooms');
  await phone.press(room);
  await phone.expectText('All lights');
  await phone.press(room);
}
