import { useReducer } from 'react';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { LampTasksSection } from '../taskEditor/LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from '../taskEditor/lampTaskState';
import type { TaskEditLocation } from '../taskEditor/taskEdit';

interface ShownFields {
  editor: TaskEditLocation;
  /** The product ids of the selected lamps. */
  lamps: string[];
  /** The values that differ from those of a new record. */
  values?: Partial<LampTaskState>;
}

/** What `LampFields` shows. It can't get props, because the navigation draws it as a screen. */
let shown: ShownFields;
let home: ReturnType<typeof openTestControls>;

/** Shows an editor's fields for some lamps with the newest firmware. */
export async function showLampFields(fields: ShownFields) {
  shown = fields;
  home = openTestControls();
  const firmwareVersion = 'V9.9.9.999';
  for (const productId of fields.lamps) home.addDevice(productId, {}, { productId, firmwareVersion });
  await showScreens(home, { Form: LampFields, [ModalRoute.SELECT_SCENE]: EmptyScreen });
}

function LampFields() {
  const { editor, values } = shown;
  const [state, dispatch] = useReducer(lampReducer, {
    ...generateLampInitialState(editor, {}, [], []),
    ...values,
  });
  const selectedDevices = Object.values(home.store.getState().devices);
  return (
    <LampTasksSection
      title="Lamps"
      location={editor}
      state={state}
      dispatch={dispatch}
      entityState={{ selectedDevices, selectedRooms: [], selectedDeviceGroups: [] }}
    />
  );
}
