import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { Label } from '#/ui/Label';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

describe('in debug mode, the line below the name of a lamp', () => {
  let home: TestControls;
  beforeEach(() => {
    home = openTestControls();
  });

  it.each([
    [
      'has the connection, open slots (OS) and routines (R)',
      { routines: [{ id: 4 }, { id: 7 }], line: 'local | OS:12 | R: 2' },
    ],
    [
      'doesn’t count the effect that is playing, which has the id 0',
      { routines: [{ id: 0 }], line: 'local | OS:12 | R: 0' },
    ],
  ])('%s', async (_, { routines, line }) => {
    useDebugStore.setState({ isDebug: true });
    home.addDevice('lamp', {}, { openSlotCount: 12, routineInfoList: routines });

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
