import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { button } from '#/ui/testing/button';
import { DeviceErrorModal } from './DeviceErrorModal';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from './VacuumCleanerGroupControlsWidget';

let home: TestControls;
let vacuum: DeviceRecord;
beforeEach(() => {
  home = openTestControls();
  vacuum = home.addDevice('vacuum', { beeping: 'off' }, { productId: ProductIds.ZR2 });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
});

const showVacuum = (entity: DeviceRecord) => home.show(<VacuumAllControlWidget entity={entity} />);

const showGroup = () =>
  home.show(<VacuumCleanerGroupControlsWidget entity={home.addGroup('group', ['vacuum'])} />);

function showFault() {
  const params = { error: 'FAULT_CLIFF', localDeviceId: 'vacuum' };
  return showScreens(home, { [ModalRoute.ERROR]: <DeviceErrorModal /> }, { params });
}

// Each screen has a button of its own.
describe.each([
  ['the screen of a vacuum', { find: 'FIND', open: () => showVacuum(vacuum) }],
  ['the screen of a fault', { find: 'Find vacuum', open: showFault }],
  ['the screen of a group', { find: 'FIND', open: showGroup }],
])('the search for a vacuum on %s', (_, { find, open }) => {
  beforeEach(open);

  it('makes the vacuum beep for 20 seconds', async () => {
    await button(find).click();
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'on' }]);

    vi.advanceTimersByTime(20_000);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);
  });

  it('ends with the next press, even if another phone has started it', async () => {
    await changeAndDraw(() => home.report('vacuum', { beeping: 'on' }));

    await button(find).click();
    expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);

    await changeAndDraw(() => home.report('vacuum', { beeping: 'off' }));
    vi.advanceTimersByTime(20_000); // the end of a search that was started here would be sent by now
    expect(home.takeSent()).toEqual([]);
  });
});

test('each vacuum stops beeping after 20 seconds, even if its screen has been closed', async () => {
  const otherVacuum = home.addDevice('other', {}, { productId: ProductIds.ZR2 });
  showVacuum(vacuum);
  await button('FIND').click();
  vi.advanceTimersByTime(5_000);
  showVacuum(otherVacuum);
  await button('FIND').click();
  expect(home.takeSent()).toEqual([
    { to: 'vacuum', beeping: 'on' },
    { to: 'other', beeping: 'on' },
  ]);

  vi.advanceTimersByTime(15_000); // 20 seconds after the first press
  expect(home.takeSent()).toEqual([{ to: 'vacuum', beeping: 'off' }]);

  vi.advanceTimersByTime(5_000); // 20 seconds after the second press
  expect(home.takeSent()).toEqual([{ to: 'other', beeping: 'off' }]);
});
