import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { Label } from '#/ui/Label';
import { DebugView } from './DebugView';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the summary of a lamp’s routines', () => {
  it('has the route (local or cloud), the open slots (OS) and the number of routines (R)', async () => {
    useDebugStore.setState({ isDebug: true });
    showLampWith({ openSlotCount: 12, routineInfoList: [{ id: 4 }, { id: 7 }] });

    await expect.element(text('local | OS:12 | R: 2')).toBeVisible();
  });

  it('doesn’t count the effect that a lamp lists as routine 0', async () => {
    useDebugStore.setState({ isDebug: true });
    showLampWith({ openSlotCount: 12, routineInfoList: [{ id: 0 }] });

    await expect.element(text('local | OS:12 | R: 0')).toBeVisible();
  });

  it('is shown only in debug mode', async () => {
    const summary = text('local | OS:12 | R: 0');
    useDebugStore.setState({ isDebug: false });
    showLampWith({ openSlotCount: 12, routineInfoList: [] });
    await expect.element(text('Routines')).toBeVisible();
    expect(summary.query()).toBeNull();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(summary).toBeVisible();
  });

  function showLampWith(fields: Partial<DeviceRecord>) {
    home.addDevice('lamp', {}, createWhiteLamp('lamp', fields));
    home.show(
      <>
        <Label text="Routines" />
        <RoutineDebugView localDeviceId="lamp" />
      </>,
    );
  }
});

describe('the debug view of a device', () => {
  it.each([
    ['a text in quotes', { reported: { status: 'on' }, shown: { status: '"on"' } }],
    ['the mode of a vacuum by name', { reported: { workingmode: 3 }, shown: { workingmode: 'SMART' } }],
    ['nothing for an unknown suction level', { reported: { suction: 9 }, shown: { suction: '' } }],
    [
      'only the start of the long list of cleanings',
      { reported: { cleaningrec: [1, 2, 3, 4, 5, 6, 7] }, shown: { cleaningrec: '[1,2,3,4,5...' } },
    ],
  ])('shows %s', async (_, { reported, shown }) => {
    home.addDevice('vacuum', reported);
    home.show(<DebugView entityId="vacuum" />);

    for (const [key, value] of Object.entries(shown)) {
      await expect.element(text(key)).toBeVisible();
      const row = text(key).element().parentElement;
      expect(row?.textContent).toBe(`${key}${value}`);
    }
  });

  it('continues in a second column after 15 visible values', async () => {
    const values: Record<string, number> = {};
    for (let number = 1; number <= 16; number++) values[`value ${number}`] = number;
    const hiddenValue = { lastActivityTime: 1 };
    home.addDevice('lamp', { ...hiddenValue, ...values });
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    const leftEdgeOf = (key: string) => text(key).element().getBoundingClientRect().left;
    const firstColumn = leftEdgeOf('value 1');
    const COLUMN_WIDTH = 165; // pixels
    expect(leftEdgeOf('value 15')).toBe(firstColumn);
    expect(leftEdgeOf('value 16')).toBeGreaterThan(firstColumn + COLUMN_WIDTH);
  });

  it('has a button that requests the routines of the device again', async () => {
    home.addDevice('lamp', {});
    home.show(<DebugView entityId="lamp" />);

    await page.getByRole('button', { name: 'Refresh Routine List' }).click();

    await expect
      .poll(() => home.takeSent().map(([_device, message]) => message))
      .toMatchObject([{ type: 'routine', action: 'list' }]);
  });
});
