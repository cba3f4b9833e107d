import { Text } from 'react-native';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { RoutineDebugView } from './RoutineDebugView';

describe('in debug mode, the line below the name of a lamp', () => {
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
    const home = openTestControls(); // connects its devices locally
    home.addDevice('lamp', {}, { openSlotCount: 12, routineInfoList: routines });

    home.show(<RoutineDebugView localDeviceId="lamp" />);

    await expect.element(page.getByText(line, { exact: true })).toBeVisible();
  });

  it('appears when the user switches to debug mode', async () => {
    const line = page.getByText(/^local/);
    useDebugStore.setState({ isDebug: false });
    const home = openTestControls();
    home.addDevice('lamp', {});
    home.show(
      <>
        <Text>name</Text>
        <RoutineDebugView localDeviceId="lamp" />
      </>,
    );
    await expect.element(page.getByText('name')).toBeVisible(); // by now, the line would also be there
    expect(line.query()).toBeNull();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(line).toBeVisible();
  });
});
