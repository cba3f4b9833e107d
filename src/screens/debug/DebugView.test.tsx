import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { DebugView } from './DebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

describe('the debug view of a device', () => {
  it.each([
    ['a text in quotes', { field: 'status', value: 'on', shown: '"on"' }],
    ['the name of a mode', { field: 'workingmode', value: 3, shown: 'SMART' }],
    ['nothing for an unknown level', { field: 'suction', value: 9, shown: '' }],
    [
      'the start of a long list',
      { field: 'cleaningrec', value: [1, 2, 3, 4, 5, 6, 7], shown: '[1,2,3,4,5...' },
    ],
  ])('shows %s', async (_, { field, value, shown }) => {
    home.addDevice('device', { [field]: value });
    home.show(<DebugView entityId="device" />);

    await expect.element(text(field)).toBeVisible();
    expect(text(field).element().nextElementSibling?.textContent).toBe(shown);
  });

  it('has 15 values in its left column, and the others in its right column', async () => {
    const state: DeviceState = { lastActivityTime: 1 }; // is hidden, and takes up no place
    for (let number = 1; number <= 16; number++) state[`value ${number}`] = number;
    home.addDevice('lamp', state);
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    expect(text('lastActivityTime').query()).toBeNull();
    const boxOf = (field: string) => text(field).element().getBoundingClientRect();
    expect(boxOf('value 15').left).toBe(boxOf('value 1').left);
    expect(boxOf('value 16').left).toBeGreaterThan(boxOf('value 15').right);
  });

  it('has a button that requests the routines of the device again', async () => {
    home.addDevice('lamp', {});
    home.show(<DebugView entityId="lamp" />);

    await page.getByRole('button', { name: 'Refresh Routine List' }).click();

    expect(home.takeSent()).toEqual([{ to: 'lamp', type: 'routine', action: 'list' }]);
  });
});
