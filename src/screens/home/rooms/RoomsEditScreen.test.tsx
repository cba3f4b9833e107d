import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/records';
import { button } from '#/ui/testing/button';
import { RoomsEditScreen } from './RoomsEditScreen';

/** Stores these rooms, and opens the form for the first one. The home has two lamps, "sofa" and "shelf". */
async function openForm(...rooms: Room[]) {
  const home = openTestControls();
  home.addDevice('sofa', {});
  home.addDevice('shelf', {});
  dispatch(roomActions.setRooms(rooms));
  await showScreens(home, { Home: null, [ModalRoute.ROOM_EDIT]: <RoomsEditScreen /> });
  navigate(ModalRoute.ROOM_EDIT, { room: rooms[0] });
}

const nameField = page.getByRole('textbox');
const checkbox = (lamp: string) => page.getByRole('checkbox', { name: lamp });
const shownIcon = (icon: string) => button(icon); // a press on it would open the list of icons
const storedRooms = () => getState().rooms.list;

const sofa = createColourLamp('sofa');
const shelf = createColourLamp('shelf');
const kitchen: Room = {
  id: 'kitchen',
  name: 'Kitchen',
  icon: 'room_kitchen',
  type: 'room',
  devices: [sofa],
  temp_fade: { in: 1500, out: 0 },
};
const hall: Room = { id: 'hall', name: 'Hall', icon: 'room_hallway', type: 'room', devices: [] };

it('a room can get the name of another room', async () => {
  await openForm(kitchen, hall);

  await nameField.fill('Hall');
  await button('Save').click();

  await expect.poll(storedRooms).toEqual([{ ...kitchen, name: 'Hall' }, hall]);
});

describe('if another phone changes the same room, saving keeps', () => {
  it('the icon of the other phone, but the name of the user', async () => {
    await openForm(kitchen);
    await nameField.fill('Bar');

    changeOnOtherPhone({ ...kitchen, name: 'Cellar', icon: 'room_office' });
    await expect.element(shownIcon('room_office')).toBeVisible();
    await button('Save').click();

    await expect.poll(storedRooms).toEqual([{ ...kitchen, name: 'Bar', icon: 'room_office' }]);
  });

  it('the changes of both to the list of lamps', async () => {
    await openForm({ ...kitchen, devices: [shelf] });
    await checkbox('shelf').click(); // removes the shelf lamp

    changeOnOtherPhone({ ...kitchen, devices: [sofa, shelf] }); // adds the sofa lamp
    await expect.element(checkbox('sofa')).toBeChecked();
    await button('Save').click();

    await expect.poll(storedRooms).toEqual([{ ...kitchen, devices: [sofa] }]);
  });
});

describe('if another phone moves a lamp from the room to the hall,', () => {
  const note = page.getByText(/^Other devices have a room already/);
  const kitchenWithShelf = { ...kitchen, devices: [sofa, shelf] };
  const hallWithShelf = { ...hall, devices: [shelf] };

  it('the form shows a note instead of the lamp', async () => {
    await openForm(kitchenWithShelf, hall);
    await expect.element(checkbox('shelf')).toBeChecked();
    await expect.element(note).not.toBeInTheDocument();

    changeOnOtherPhone(kitchen, hallWithShelf);

    await expect.element(checkbox('shelf')).not.toBeInTheDocument();
    await expect.element(note).toBeVisible();
  });

  it('the lamp stays in the hall when the user saves the room', async () => {
    await openForm(kitchenWithShelf, hall);
    await nameField.fill('Bar');

    changeOnOtherPhone(kitchen, hallWithShelf);
    await expect.element(checkbox('shelf')).not.toBeInTheDocument();
    await button('Save').click();

    await expect.poll(getOpenScreen).toBe('Home');
    expect(storedRooms()).toEqual([{ ...kitchen, name: 'Bar' }, hallWithShelf]);
  });
});

/** The app stores changes of other phones as soon as it receives them. */
function changeOnOtherPhone(...rooms: Room[]) {
  dispatch(roomActions.setRooms(rooms));
}
