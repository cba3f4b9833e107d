import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { Label } from '#/ui/Label';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

describe('in debug mode, the line below the name of a lamp', () => {
  it('has the connection, the number of open slots (OS) and the number of routines (R)', async () => {
    useDebugStore.setState({ isDebug: true });
    showLamp({ routineInfoList: [{ id: 4 }, { id: 7 }] });
    await expect.element(text('local | OS:12 | R: 2')).toBeVisible();
  });

  it('doesn’t count the effect that the lamp is playing, which lamps list as routine 0', async () => {
    useDebugStore.setState({ isDebug: true });
    showLamp({ routineInfoList: [{ id: 0 }] });
    await expect.element(text('local | OS:12 | R: 0')).toBeVisible();
  });

  it('appears when the user switches to debug mode', async () => {
    const line = text('local | OS:12 | R: 0');
    useDebugStore.setState({ isDebug: false });
    showLamp({ routineInfoList: [] });
    await expect.element(text('Desk lamp')).toBeVisible(); // the page has been drawn
    expect(line.query()).toBeNull();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(line).toBeVisible();
  });
});

/** Shows a lamp with 12 open slots and these routines. */
function showLamp({ routineInfoList }: { routineInfoList: { id: number }[] }) {
  const home = openTestControls();
  home.addDevice('lamp', {}, { openSlotCount: 12, routineInfoList });
  home.show(
    <>
      <Label text="Desk lamp" />
      <RoutineDebugView localDeviceId="lamp" />
    </>,
  );
}
