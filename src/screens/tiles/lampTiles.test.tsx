import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { GroupTile } from './GroupTile';
import { LampTile } from './LampTile';
import { LedShieldTile } from './LedShieldTile';
import { RoomTile } from './RoomTile';
import { borderOpacity, glowOpacity } from './shieldOpacity';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const redLight = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const coldWhiteLight = { mode: 'cct', temperature: 6500 };

const RED = '#ff0000';
/** The colour of a lamp without light. */
const GREY = '#A6A5AD';
/** How white light is drawn, because white itself would be invisible on a white card. */
const WHITE_ON_WHITE = '#cac9cb';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tile of a lamp', () => {
  const lamp = createColourLamp('lamp', { name: 'Lamp' });

  it('has the colour of the light only while the lamp is on and within reach', async () => {
    home.addDevice('lamp', { status: 'on', ...redLight });
    home.show(<LampTile entity={lamp} />);
    await expect.poll(pictureColors).toContain(RED);

    home.report('lamp', { status: { status: 'off' } }); // nested, as some lamps report it
    await expect.poll(pictureColors).not.toContain(RED);

    home.report('lamp', { status: { status: 'on' } });
    await expect.poll(pictureColors).toContain(RED);

    home.connect('lamp', { status: 'unreachable' });
    await expect.poll(pictureColors).toContain(GREY);
    expect(pictureColors()).not.toContain(RED);
  });

  it('says "connecting" until the status of the connection is known', async () => {
    home.addDevice('lamp', {});
    useConnectionStore.getState().removeConnection('lamp');
    home.show(<LampTile entity={lamp} />);
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('connecting');

    home.connect('lamp', { status: 'offline' });
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('not reachable');
  });
});

describe('the tile of a group', () => {
  const group = () => home.store.getState().deviceGroups.list[0]!;

  it('has the colour of the lamps within reach, not of others', async () => {
    home.addDevice('near', { status: 'off', ...redLight });
    home.addDevice('far', { status: 'on', ...redLight });
    home.connect('far', { status: 'offline' });
    home.addGroup('group', ['near', 'far']);
    home.show(<GroupTile group={group()} />);
    await expect.poll(pictureColors).toContain(GREY);

    home.report('near', { status: 'on' });
    await expect.poll(pictureColors).toContain(RED);
  });

  it('shows white light in a colour that is visible on a white card', async () => {
    home.addDevice('lamp', { status: 'on', ...coldWhiteLight });
    home.addGroup('group', ['lamp']);
    home.show(<GroupTile group={group()} />);

    await expect.poll(pictureColors).toContain(WHITE_ON_WHITE);
  });

  it('says "All lights" and their number if it stands for a whole room', async () => {
    home.addDevice('ceiling', { status: 'on' });
    home.addDevice('table', { status: 'on' });
    home.addDevice('vacuum', {}, createVacuum('vacuum'));
    home.addGroup('room', ['vacuum', 'ceiling', 'table']);
    home.show(<GroupTile group={{ ...group(), icon: 'room_default' }} />);

    await expect.element(page.getByText('All lights')).toBeVisible();
    await expect.element(page.getByText('2', { exact: true })).toBeVisible();
  });
});

describe('the tile of a room', () => {
  const addRoom = (devices: Room['devices']): Room => {
    const room: Room = { id: 'study', name: 'Study', icon: 'room_attic', type: 'room', devices };
    home.store.dispatch(roomActions.addRoom(room));
    return room;
  };
  const lamp = createColourLamp('lamp');
  const vacuum = createVacuum('vacuum');

  it('shows white light in a colour that is visible on a white card', async () => {
    home.addDevice('lamp', { status: 'on', ...coldWhiteLight });
    home.show(<RoomTile room={addRoom([lamp])} />);

    await expect.poll(pictureColors).toContain(WHITE_ON_WHITE);
  });

  it.each([
    [
      'says "not reachable" if only its lamp is',
      { lampStatus: 'offline', vacuumStatus: 'connected', description: 'not reachable' },
    ],
    [
      'says nothing if only its vacuum is out of reach',
      { lampStatus: 'connected', vacuumStatus: 'offline', description: '' },
    ],
  ] as const)('%s', async (_, { lampStatus, vacuumStatus, description }) => {
    home.addDevice('lamp', {}, lamp);
    home.addDevice('vacuum', {}, vacuum);
    home.connect('lamp', { status: lampStatus });
    home.connect('vacuum', { status: vacuumStatus });
    home.show(<RoomTile room={addRoom([vacuum, lamp])} />);

    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription(description);
  });

  it('opens the settings if the room is empty', async () => {
    registerScreens({ [DeviceSettingsRoute.ROOM_SETTINGS]: true });
    const open = vi.fn();
    home.show(<RoomTile room={addRoom([])} onPress={open} />);

    await page.getByRole('button', { name: 'Study' }).click();

    expect(navigate).toHaveBeenCalledExactlyOnceWith('Room_Settings', { entityId: 'study' });
    expect(open).not.toHaveBeenCalled();
  });

  it('opens the room as soon as it has a device, and has no switch if that isn’t a light', async () => {
    home.addDevice('vacuum', {}, vacuum);
    const open = vi.fn();
    home.show(<RoomTile room={addRoom([])} onPress={open} />);

    home.store.dispatch(roomActions.updateRoom({ id: 'study', devices: [vacuum] }));
    await page.getByRole('button', { name: 'Study' }).click();

    expect(open).toHaveBeenCalledOnce();
    expect(page.getByRole('switch').elements()).toEqual([]);
  });
});

describe('the tile of an LED shield', () => {
  it('has a border in the colour of the light only while the shield is within reach', async () => {
    const brightRed = { status: 'on', brightness: { percentage: 100 }, ...redLight };
    home.addDevice('shield', brightRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
    home.show(<LedShieldTile entity={home.store.getState().devices.shield!} />);
    await expect.poll(redBorders).toHaveLength(1);

    home.connect('shield', { status: 'unreachable' });
    await expect.poll(redBorders).toHaveLength(0);
  });

  it.each([
    [0, { border: 0.66, glow: 0.475 }], // like 10 %, since 0 isn't a valid brightness
    [1, { border: 0.633, glow: 0.4525 }],
    [50, { border: 0.78, glow: 0.575 }],
    [100, { border: 1, glow: 1 }],
  ])(
    'has a border and a glow that are stronger than its light, so that both stay visible, at %i %%',
    (brightness, { border, glow }) => {
      expect(borderOpacity(brightness)).toBeCloseTo(border);
      expect(glowOpacity(brightness)).toBeCloseTo(glow);
    },
  );
});

/** Returns the colours of the picture at the left end of the tile. */
function pictureColors() {
  const shapes = document.querySelector('svg')!.querySelectorAll('[fill], [stroke]');
  return [...shapes].flatMap((shape) => [shape.getAttribute('fill'), shape.getAttribute('stroke')]);
}

const redBorders = () =>
  [...document.querySelectorAll('div')].filter(
    (element) => getComputedStyle(element).border === '2px solid rgb(255, 0, 0)',
  );
