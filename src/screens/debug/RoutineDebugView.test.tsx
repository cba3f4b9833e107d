import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { Label } from '#/ui/Label';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('in debug mode, the line below the name of a lamp', () => {
  it.each([
    [
      'has the connection, the number of open slots (OS) and the number of routines (R)',
      { lamp: { openSlotCount: 12, routineInfoList: [{ id: 4 }, { id: 7 }] }, line: 'local | OS:12 | R: 2' },
    ],
    [
      'doesn’t count the effect that the lamp is playing, which lamps list as routine 0',
      { lamp: { openSlotCount: 12, routineInfoList: [{ id: 0 }] }, line: 'local | OS:12 | R: 0' },
    ],
  ])('%s', async (_, { lamp, line }) => {
    useDebugStore.setState({ isDebug: true });
    home.addDevice('lamp', {}, lamp);

    home.show(<RoutineDebugView localDeviceId="lamp" />);

    await expect.element(text(line)).toBeVisible();
  });

  it('appears when the user switches to debug mode', async () => {
    const line = page.getByText(/^local/);
    useDebugStore.setState({ isDebug: false });
    home.addDevice('lamp', {});
    home.show(
      <>
        <Label text="Desk lamp" />
        <RoutineDebugView localDeviceId="lamp" />
      </>,
    );
    await expect.element(text('Desk lamp')).toBeVisible(); // the page has been drawn
    expect(line.query()).toBeNull();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(line).toBeVisible();
  });
});
