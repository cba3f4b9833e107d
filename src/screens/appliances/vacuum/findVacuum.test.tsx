import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { DeviceErrorModal } from './DeviceErrorModal';
import { openVacuums } from './testing/openVacuums';

let home: ReturnType<typeof openVacuums>;
beforeEach(() => {
  home = openVacuums('vacuum', 'other');
  // Only these timers are faked, because the browser needs the others.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => void vi.useRealTimers());

describe.each([
  ['the screen of a vacuum', { button: 'FIND', open: () => home.showVacuum('vacuum') }],
  ['the screen of a fault', { button: 'Find vacuum', open: showFault }],
  ['a group', { button: 'FIND', open: () => home.showGroup('vacuum') }],
])('the search for a vacuum on %s', (_, { button, open }) => {
  it('makes the vacuum beep for 20 seconds', async () => {
    await open();

    await press(button);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', type: 'request', beeping: 'on' }]);

    vi.advanceTimersByTime(20_000);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', type: 'request', beeping: 'off' }]);
  });

  it('ends with the next press, even if another phone has started it', async () => {
    await open();
    await changeAndDraw(() => home.report('vacuum', { beeping: 'on' }));

    await press(button);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', type: 'request', beeping: 'off' }]);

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
    { to: 'vacuum', type: 'request', beeping: 'on' },
    { to: 'other', type: 'request', beeping: 'on' },
  ]);

  vi.advanceTimersByTime(15_000); // 20 seconds after the first press
  expect(home.takeSent()).toEqual([{ to: 'vacuum', type: 'request', beeping: 'off' }]);

  vi.advanceTimersByTime(5_000); // 20 seconds after the second press
  expect(home.takeSent()).toEqual([{ to: 'other', type: 'request', beeping: 'off' }]);
});

async function showFault() {
  await showScreens(home, { Home: EmptyScreen, [ModalRoute.ERROR]: DeviceErrorModal });
  navigate(ModalRoute.ERROR, { error: 'FAULT_CLIFF', localDeviceId: 'vacuum' });
}

/** Presses a button without the delays of a real click, which needs a running clock. */
async function press(name: string) {
  const button = page.getByRole('button', { name });
  await expect.element(button).toBeVisible();
  (button.element() as HTMLElement).click();
}
