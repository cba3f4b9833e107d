import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { Label } from '#/ui/Label';
import { DebugView } from './DebugView';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  useDebugStore.setState({ isDebug: false });
});

describe('the summary of a lamp’s routines', () => {
  it('is shown only in debug mode', async () => {
    const effect = { id: 0 }; // lamps list the effect that they play like a routine, but it isn't counted
    const routineInfoList = [effect, { id: 4 }, { id: 7 }];
    home.addDevice('lamp', {}, createWhiteLamp('lamp', { openSlotCount: 12, routineInfoList }));
    home.show(
      <>
        <Label text="Routines" />
        <RoutineDebugView localDeviceId="lamp" />
      </>,
    );
    await expect.element(text('Routines')).toBeVisible(); // so the summary would be visible too
    const summary = page.getByText('local | OS:12 | R: 2'); // a local connection, 12 open slots, 2 routines
    await expect.element(summary).not.toBeInTheDocument();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(summary).toBeVisible();
  });
});

describe('the debug view of a device', () => {
  const SMART_CLEANING = 3;
  const UNKNOWN_LEVEL = 9;

  it.each([
    ['a text in quotes', { key: 'status', value: 'on', shown: '"on"' }],
    ['the mode of a vacuum by name', { key: 'workingmode', value: SMART_CLEANING, shown: 'SMART' }],
    ['nothing for an unknown suction level', { key: 'suction', value: UNKNOWN_LEVEL, shown: '' }],
    [
      'only the start of the long list of cleanings',
      { key: 'cleaningrec', value: [1, 2, 3, 4, 5, 6, 7], shown: '[1,2,3,4,5...' },
    ],
  ])('shows %s', async (_, { key, value, shown }) => {
    home.addDevice('vacuum', { [key]: value });
    home.show(<DebugView entityId="vacuum" />);

    await expect.element(text(key)).toBeVisible();
    const row = text(key).element().parentElement;
    expect(row?.textContent).toBe(`${key}${shown}`);
  });

  it('continues in a second column after 15 values', async () => {
    const values: Record<string, number> = {};
    for (let number = 1; number <= 16; number++) values[`value ${number}`] = number;
    home.addDevice('lamp', { lastActivityTime: 1, ...values }); // the time isn't shown
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    const leftEdgeOf = (key: string) => text(key).element().getBoundingClientRect().left;
    const firstColumn = leftEdgeOf('value 1');
    const COLUMN_WIDTH = 165; // pixels
    expect(leftEdgeOf('value 15')).toBe(firstColumn);
    expect(leftEdgeOf('value 16')).toBeGreaterThan(firstColumn + COLUMN_WIDTH);
  });

  it('requests the routines of the device again', async () => {
    home.addDevice('lamp', {});
    home.show(<DebugView entityId="lamp" />);

    await page.getByRole('button', { name: 'Refresh Routine List' }).click();

    await expect
      .poll(() => home.takeSent().map(([_device, message]) => message))
      .toMatchObject([{ type: 'routine', action: 'list' }]);
  });
});
