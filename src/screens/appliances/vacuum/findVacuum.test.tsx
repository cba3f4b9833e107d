import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { DeviceErrorModal } from './DeviceErrorModal';
import { openVacuums, press, stopClock } from './testing/openVacuums';

let home: ReturnType<typeof openVacuums>;
beforeEach(() => {
  home = openVacuums('vacuum', 'other');
  stopClock();
});

describe.each([
  ['the screen of a vacuum', { button: 'FIND', open: () => home.showVacuum('vacuum') }],
  ['the screen of a fault', { button: 'Find vacuum', open: showFault }],
  ['a group', { button: 'FIND', open: () => home.showGroup('vacuum') }],
])('the search for a vacuum on %s', (_, { button, open }) => {
  it('makes the vacuum beep for 20 seconds', async () => {
    await open();

    await press(button);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'on' }]);

    vi.advanceTimersByTime(20_000);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);
  });

  it('ends with the next press, even if another phone has started it', async () => {
    await open();
    await changeAndDraw(() => home.report('vacuum', { beeping: 'on' }));

    await press(button);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);

    await changeAndDraw(() => home.report('vacuum', { beeping: 'off' }));
    vi.advanceTimersByTime(20_000); // the end of a search that was started here would be sent by now
    expect(home.takeSent()).toEqual([]);
  });
});

test('each vacuum stops beeping after 20 seconds, even if its screen has been closed', async () => {
  home.showVacuum('vacuum');
  await press('FIND');
  vi.advanceTimersByTime(5_000);
  home.showVacuum('other');
  await press('FIND');
  expect(home.takeSent()).toEqual([
    { to: 'vacuum', beeping: 'on' },
    { to: 'other', beeping: 'on' },
  ]);

  vi.advanceTimersByTime(15_000); // 20 seconds after the first press
  expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);

  vi.advanceTimersByTime(5_000); // 20 seconds after the second press
  expect(home.takeSent()).toEqual([{ to: 'other', beeping: 'off' }]);
});

async function showFault() {
  await showScreens(home, { Home: EmptyScreen, [ModalRoute.ERROR]: DeviceErrorModal });
  navigate(ModalRoute.ERROR, { error: 'FAULT_CLIFF', localDeviceId: 'vacuum' });
}
