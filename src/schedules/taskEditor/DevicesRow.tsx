import { navigate, type ScreenParams } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { composeSelectionName } from '#/devices/composeSelectionName';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { type EntitySelectionState, entityActions } from './entitySelectionState';
import type { FieldDispatch } from './fieldActions';

type PickerParams = ScreenParams[typeof ModalRoute.SELECT_DEVICES];

interface DevicesRowProps
  extends Pick<PickerParams, 'multipleTypeOfDeviceSelectionDisabled' | 'alreadyTaskedDevices' | 'mainRoute'> {
  label: string;
  /** The small text above the headline of the device list. */
  overline: string;
  state: EntitySelectionState;
  dispatch: FieldDispatch;
}

/** Shows the names of the chosen devices. Pressing the row opens the device list. */
export function DevicesRow({ label, overline, state, dispatch, ...limits }: DevicesRowProps) {
  const [styles] = useTheme(sheet);
  const { selectedDevices, selectedRooms, selectedDeviceGroups } = state;
  return (
    <ListItem
      label={label}
      rightElement={
        <Label
          small
          numberOfLines={1}
          text={composeSelectionName(selectedDevices, selectedRooms, selectedDeviceGroups)}
          style={[styles.selection, selectedDevices.length === 0 && styles.empty]}
        />
      }
      onPress={() =>
        navigate(ModalRoute.SELECT_DEVICES, {
          ...state,
          ...limits,
          header: { overline },
          handleSelectDevices: entityActions.setSelectedDevices(dispatch),
          handleSelectRooms: entityActions.setSelectedRooms(dispatch),
          handleSelectDeviceGroups: entityActions.setSelectedDeviceGroups(dispatch),
        })
      }
    />
  );
}

const sheet = createThemedStyles(({ accent, quiet }) => ({
  selection: { flexShrink: 1, maxWidth: '65%', color: accent },
  empty: { color: quiet },
}));
