import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { createVacuum } from '#/devices/testing/deviceRecords';
import { DebugView } from './DebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the debug view of a device', () => {
  it.each([
    ['a text in quotes', { state: { status: 'on' }, shown: '"on"' }],
    ['the name of a mode', { state: { workingmode: 3 }, shown: 'SMART' }],
    ['nothing for a suction level that doesn’t exist', { state: { suction: 9 }, shown: '' }],
    [
      'only the beginning of a list, which can be very long',
      { state: { cleaningrec: [1, 2, 3, 4, 5, 6, 7] }, shown: '[1,2,3,4,5...' },
    ],
  ])('shows %s', async (_, { state, shown }) => {
    home.addDevice('vacuum', state, createVacuum('vacuum'));
    home.show(<DebugView entityId="vacuum" />);

    const [field] = Object.keys(state);
    await expect.element(text(field!)).toBeVisible();
    expect(textNextTo(field!)).toBe(shown);
  });

  it('has 15 values in its left column, and the others in its right column', async () => {
    const state: DeviceState = { lastActivityTime: 1 }; // isn't shown, so it takes up no place
    for (let number = 1; number <= 16; number++) state[`value ${number}`] = number;
    home.addDevice('lamp', state);
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    const boxOf = (field: string) => text(field).element().getBoundingClientRect();
    expect(boxOf('value 15').left).toBe(boxOf('value 1').left);
    expect(boxOf('value 16').left).toBeGreaterThan(boxOf('value 15').right);
  });

  it('has a button that requests the routines of the device again', async () => {
    home.addDevice('lamp', {});
    home.show(<DebugView entityId="lamp" />);

    await page.getByRole('button', { name: 'Refresh Routine List' }).click();

    expect(home.takeSent()).toMatchObject([{ type: 'routine', action: 'list' }]);
  });

  /** Returns the text next to the name of a field. */
  function textNextTo(field: string) {
    const row = text(field).element().parentElement!;
    expect(row.children).toHaveLength(2);
    return row.lastElementChild!.textContent;
  }
});
