/*
 * Tests the editable name against a store, with the request to the cloud replaced by a spy. The
 * tests type like a user and then compare the stored name, the content of the field and the
 * requests. They cover saving and rejecting names, changes that arrive during typing, and the size
 * of the field.
 */
import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useLast } from '#/core/useLast';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { Name } from './Name';

/**
 * Vitest moves vi.mock above the imports, so the spy has to be created by vi.hoisted to exist by
 * then. It resolves like a request that succeeds.
 */
const updateCloud = vi.hoisted(() => vi.fn(async () => undefined));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({ updateDevice: updateCloud }) }));

describe('the name field of a lamp called "Sofa"', () => {
  const field = page.getByRole('textbox');
  // Reads the variable home when it is called, not when it is defined, so it may stand above the
  // declaration. It returns undefined once the lamp is removed.
  const storedName = () => home.store.getState().devices.lamp?.name;
  const renameElsewhere = (name: string) =>
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name }));

  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    // The spy is shared by all tests here. Requests from an earlier test would otherwise be
    // counted in the next one.
    updateCloud.mockClear();
    home = openTestControls();
    home.addDevice('lamp', {}, { name: 'Sofa', cloudDeviceId: 'cloud-lamp' });
    home.show(<NameOfLamp />);
  });

  // Enter submits the field and also takes the focus away, so saving can be triggered more than
  // once. Comparing the complete list of calls proves that a single request was sent, with the
  // spaces around the name removed.
  it('stores a new name once when the user presses Enter and then leaves the field', async () => {
    await userEvent.fill(field, ' Desk ');
    await userEvent.keyboard('{Enter}');
    await userEvent.click(document.body);

    await expect.poll(storedName).toBe('Desk');
    await expect.element(field).toHaveValue('Desk');
    expect(updateCloud.mock.calls).toEqual([['cloud-lamp', { name: 'Desk' }]]);
  });

  it('stores a new name when the user leaves the field', async () => {
    await userEvent.fill(field, 'Shelf');
    await userEvent.tab();

    await expect.poll(storedName).toBe('Shelf');
    expect(updateCloud.mock.calls).toEqual([['cloud-lamp', { name: 'Shelf' }]]);
  });

  it('stores nothing if the name has not been changed', async () => {
    await userEvent.click(field);
    await userEvent.tab();

    expect(updateCloud).not.toHaveBeenCalled();
  });

  it.each([
    ['', 'Please enter a name'],
    ['   ', 'Please enter a name'],
    [' x ', 'pretty sure its not a name'], // shorter than two letters, spelled as in the app
  ])('rejects the name %j when the user leaves the field, not earlier', async (text, error) => {
    await userEvent.fill(field, text);
    // Checks at once, without waiting: query returns null if there is no such element. The error
    // may appear only after the field has lost the focus.
    expect(page.getByText(error).query()).toBeNull();

    await userEvent.tab();

    await expect.element(page.getByText(error)).toBeVisible();
    expect(storedName()).toBe('Sofa');
  });

  it('keeps what is being typed when the lamp reports something', async () => {
    await userEvent.fill(field, 'Des');

    // Changes the record but not the name in it. The field compares names, not records, so it has
    // no reason to reset its text.
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', openSlotCount: 3 }));

    await expect.element(field).toHaveValue('Des');
  });

  it('replaces what is being typed when another phone renames the lamp', async () => {
    await userEvent.fill(field, 'Des');

    renameElsewhere('Kitchen');

    await expect.element(field).toHaveValue('Kitchen');
  });

  it('doesn’t bring back a lamp that was removed while its name was being typed', async () => {
    await userEvent.fill(field, 'Desk');
    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));

    // The field is still mounted, because NameOfLamp holds on to the last record. Leaving it
    // therefore tries to save "Desk" for a lamp that the store no longer has, which must neither
    // create a record nor send a request.
    await userEvent.tab();

    expect(home.store.getState().devices).toEqual({});
    expect(updateCloud).not.toHaveBeenCalled();
  });

  it('grows with a long name, so that all of it is visible', async () => {
    const longName = 'Ceiling lamp above the big dining table in the living room beside the kitchen';
    renameElsewhere(longName);
    await expect.element(field).toHaveValue(longName);

    // The scroll size includes content that doesn't fit, and the client size is what is visible.
    // If they are equal in both directions, no part of the name is hidden.
    const { scrollWidth, scrollHeight, clientWidth, clientHeight } = field.element();
    expect(scrollWidth).toBe(clientWidth);
    expect(scrollHeight).toBe(clientHeight);
  });
});

/** Still shows the lamp after its removal, like a screen that is closing. */
const NameOfLamp = () => <Name entity={useLast(useSelector(getDeviceById('lamp')))!} />;
