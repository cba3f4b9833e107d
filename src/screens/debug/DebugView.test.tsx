import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { DebugView } from './DebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the debug view of a device', () => {
  it('shows the device’s values in a readable form', async () => {
    home.addDevice('vacuum', {
      status: 'on',
      workingmode: 3,
      suction: 9,
      cleaningrec: [1, 2, 3, 4, 5, 6, 7],
    });
    home.show(<DebugView entityId="vacuum" />);

    await expect.element(text('status')).toBeVisible();
    expect(textNextTo('status')).toBe('"on"');
    expect(textNextTo('workingmode')).toBe('SMART'); // the name of mode 3
    expect(textNextTo('suction')).toBe(''); // 9 isn't a suction level
    expect(textNextTo('cleaningrec')).toBe('[1,2,3,4,5...'); // the list can be very long
  });

  it('has 15 values in its left column, and the others in its right column', async () => {
    const state: DeviceState = { lastActivityTime: 1 }; // isn't shown, so it takes up no place
    for (let number = 1; number <= 16; number++) state[`value ${number}`] = number;
    home.addDevice('lamp', state);
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    expect(columnOf('value 1')).toBe('left');
    expect(columnOf('value 15')).toBe('left');
    expect(columnOf('value 16')).toBe('right');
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

  function columnOf(field: string): 'left' | 'right' {
    const { left, right } = text(field).element().getBoundingClientRect();
    const middle = window.innerWidth / 2;
    if (left < middle && right > middle) throw new Error(`${field} is in both columns`);
    return right <= middle ? 'left' : 'right';
  }
});
