import type { ReactNode } from 'react';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/showScreens';
import { createVacuum } from '#/devices/testing/deviceRecords';
import { VacuumAllControlWidget } from '../VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from '../VacuumCleanerGroupControlsWidget';

/** Opens a home with connected vacuums. */
export function openVacuums(...vacuums: string[]) {
  const home = openTestControls();
  const state = { workingmode: 3, suction: 3, beeping: 'off', errors: ['FAULT_NONE'], watertank: 'out' };
  for (const vacuum of vacuums)
    home.addDevice(vacuum, state, createVacuum(vacuum, { hardwareRevision: '2' }));

  const showScreen = (content: ReactNode) => home.show(<TestScreens screens={{ Screen: () => content }} />);
  return {
    ...home,
    showVacuum: (vacuum: string) =>
      showScreen(<VacuumAllControlWidget entity={home.store.getState().devices[vacuum]!} />),
    showGroup(...members: string[]) {
      home.addGroup('group', members);
      showScreen(<VacuumCleanerGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
    },
  };
}
